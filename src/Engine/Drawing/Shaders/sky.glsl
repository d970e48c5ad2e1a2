// Behind everything: two colours and the glow of the sun, or a texture wrapped around the scene.
#ifdef VERTEX

out vec3 v_way;
uniform mat4 _FromScreen;

void main()
{
    vec2 position = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 4.0 - 1.0;
    vec4 near = _FromScreen * vec4(position, -1.0, 1.0), far = _FromScreen * vec4(position, 1.0, 1.0);
    v_way = far.xyz / far.w - near.xyz / near.w;
    gl_Position = vec4(position, 1.0, 1.0);
}

#else

in vec3 v_way;
#ifdef TEXTURED
uniform sampler2D _MainTex;
#endif

void main()
{
    vec3 way = normalize(v_way);
#ifdef TEXTURED
    vec3 color =
        textureLod(_MainTex, vec2(atan(way.x, way.z) * 0.15915494 + 0.5, asin(clamp(way.y, -1.0, 1.0)) * 0.31830989 + 0.5), 0.0).rgb;
#else
    vec3 color = skyColor(way);
    float sun = max(dot(way, _SunDirection.xyz), 0.0);
    float halo = sun * sun * sun * sun;
    halo *= halo;
    halo *= halo;
    halo *= halo;
    color += _SkyGlow.rgb * (_SkyGlow.a * (0.35 * halo * halo + smoothstep(0.9994, 0.9997, sun)));

    // Thin bands of cloud, lit from below.
    float height = max(way.y, 0.02);
    vec2 at = way.xz / height;
    float cloud = wave(at.x * 0.9 + 1.6 * wave(at.y * 0.37)) * wave(at.y * 1.3 + wave(at.x * 0.45)) + 0.5 * wave(at.x * 2.3 + at.y * 1.1);
    color += (horizon(way) - color) * clamp(cloud * 0.5, 0.0, 0.5) * smoothstep(0.03, 0.2, way.y);
    // One step of brightness is wide in a dark sky; noise hides the seams.
    color += (fract(52.9829189 * fract(dot(gl_FragCoord.xy, vec2(0.06711056, 0.00583715)))) - 0.5) / 255.0;
#endif
#ifdef BRIGHTNESS
    color *= min(_Brightness.rgb * 2.0, vec3(1.0));
#endif
    o_color = vec4(color, 1.0);
}

#endif
