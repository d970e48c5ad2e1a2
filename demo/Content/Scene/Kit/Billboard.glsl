// like Engine/ParticleAdd
// All halos of a tile in one mesh, each turned to the eye. The four vertices of a quad lie at its light; their alpha is half its radius.
// The left half of the texture is a halo, the right half the streak that the light draws on the water, which lies at height 0.
#ifdef VERTEX

out vec2 v_uv;
out vec4 v_color;

void main()
{
    vec3 light, normal;
    place(light, normal);
    float radius = a_color.a * 2.0;
    vec2 offset = (vec2(a_uv.x * 4.0 - a_color.r * 2.0, a_uv.y * 2.0) - 1.0) * radius;
    vec3 toEye = normalize(_Eye.xyz - light);
    vec3 right = normalize(vec3(-toEye.z, 0.0, toEye.x + 1e-5)), near = vec3(right.z, 0.0, -right.x);

    // In front of its lantern, or that would cut a hole into it.
    vec3 halo = light + toEye * 0.6 + right * offset.x + cross(right, toEye) * offset.y;
    vec3 mirrored = mix(light, _Eye.xyz, light.y / (light.y + max(_Eye.y, 0.1)));
    vec3 streak = vec3(mirrored.x, 0.02, mirrored.z) + right * (offset.x * 0.85) - near * (offset.y * (1.0 + light.y * 0.5));

    v_uv = a_uv;
    v_color = i_color;
    gl_Position = _ViewProjection * vec4(mix(halo, streak, a_color.r), 1.0);
}

#else

in vec2 v_uv;
in vec4 v_color;
uniform sampler2D _MainTex;

void main() { o_color = v_color * texture(_MainTex, v_uv); }

#endif
