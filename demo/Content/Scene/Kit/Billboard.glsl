// like Engine/ParticleAdd
// All halos of a tile in one mesh, each turned to the eye. The four vertices of a quad lie at its light; their alpha is half its radius.
// A red quad is no halo, but the broken streak that the light draws on the water, which lies at height 0.
#ifdef VERTEX

out vec2 v_at;
flat out vec4 v_color;
flat out float v_isStreak;

void main()
{
    vec3 light, normal;
    place(light, normal);
    float radius = a_color.a * 2.0;
    // The outermost part would be too faint to see.
    v_at = (a_uv * 2.0 - 1.0) * 0.86;
    vec2 offset = v_at * radius;
    vec3 toEye = normalize(_Eye.xyz - light);
    vec3 right = normalize(vec3(-toEye.z, 0.0, toEye.x + 1e-5)), near = vec3(right.z, 0.0, -right.x);

    // In front of its lantern, or that would cut a hole into it.
    vec3 halo = light + toEye * 0.6 + right * offset.x + cross(right, toEye) * offset.y;
    vec3 mirrored = mix(light, _Eye.xyz, light.y / (light.y + max(_Eye.y, 0.1)));
    vec3 streak = vec3(mirrored.x, 0.02, mirrored.z) + right * (offset.x * 0.85) - near * (offset.y * (1.0 + light.y * 0.5));

    v_isStreak = a_color.r;
    v_color = i_color;
    gl_Position = _ViewProjection * vec4(mix(halo, streak, a_color.r), 1.0);
}

#else

in vec2 v_at;
flat in vec4 v_color;
flat in float v_isStreak;

// Worked out, since a texture lookup would take twice as long in software.
void main()
{
    float falloff = max(1.0 - length(v_at), 0.0);
    float halo = falloff * falloff * (0.33 + 0.39 * falloff);

    float sway = 0.1 * wave(v_at.y * 17.0 + wave(v_at.y * 7.0)) * (1.0 - abs(v_at.x));
    float glow = max(1.0 - length(v_at + vec2(sway, 0.0)), 0.0);
    float ripple = wave(v_at.y * 41.0 + 2.2 * wave(v_at.y * 11.0)) + 0.5 * wave(v_at.x * 5.0 + 3.0 * wave(v_at.y * 23.0));
    float streak = min(glow * glow * (0.35 + 1.3 * smoothstep(-0.2, 0.5, ripple)), 1.0);
    o_color = vec4(v_color.rgb, v_color.a * mix(halo, streak, v_isStreak));
}

#endif
