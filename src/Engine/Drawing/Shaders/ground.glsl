// Two to four ground textures, mixed by a splat map. They tile by position in the world, so the mesh's own mapping never stretches them.
#ifdef VERTEX

out vec2 v_uv;
out vec3 v_world;
out vec3 v_light;
out vec3 v_normal;

void main()
{
    vec3 world, normal;
    place(world, normal);
    passOn(world);
    v_uv = a_uv;
    v_world = world;
    v_normal = normal;
    v_light = sceneryLight(normal, max(dot(normal, _SunDirection.xyz), 0.0)) * a_color.rgb * i_color.rgb;
    gl_Position = _ViewProjection * vec4(world, 1.0);
}

#else

in vec2 v_uv;
in vec3 v_world;
in vec3 v_light;
in vec3 v_normal;
uniform sampler2D _Control;
uniform sampler2D _Splat0;
uniform sampler2D _Splat1;
uniform sampler2D _Splat2;
uniform sampler2D _Splat3;
uniform vec4 _SplatSize;
uniform vec4 weather_intensity;
uniform float SmoothnessRate;
uniform sampler2D _WeatherCtrlTex0;

void main()
{
    vec4 share = textureLod(_Control, v_uv, 0.0);
    vec3 color = texture(_Splat0, v_world.xz * _SplatSize.x).rgb * share.r + texture(_Splat1, v_world.xz * _SplatSize.y).rgb * share.g;
    float whole = share.r + share.g;
#ifdef THREELAYERS
    color += texture(_Splat2, v_world.xz * _SplatSize.z).rgb * share.b;
    whole += share.b;
#endif
#ifdef FOURLAYERS
    color += texture(_Splat3, v_world.xz * _SplatSize.w).rgb * share.a;
    whole += share.a;
#endif
    color = color / max(whole, 0.01) * baked(v_light);
#if defined(SPECULAR) || defined(RAIN)
    vec3 toEye = normalize(_Eye.xyz - v_world);
    vec3 normal = normalize(v_normal);
#ifdef RAIN
    // Drops draw rings into the wet ground, and it mirrors the sky.
    vec2 rings = texture(_WeatherCtrlTex0, v_world.xz * 0.35 + vec2(0.0, FrameTime * 0.37)).rg
        - texture(_WeatherCtrlTex0, v_world.zx * 0.41 - vec2(FrameTime * 0.29, 0.0)).rg;
    normal = normalize(normal + vec3(rings.x, 0.0, rings.y) * weather_intensity.y * 0.3);
    float glance = 1.0 - max(dot(normal, toEye), 0.0);
    float wet = weather_intensity.x * clamp(SmoothnessRate, 0.0, 1.0);
    color = color * (1.0 - 0.35 * weather_intensity.x) + skyColor(reflect(-toEye, normal)) * wet * (0.08 + 0.6 * glance * glance * glance);
    // Under an evenly grey sky the mirror alone would not show the rings.
    color += vec3(length(rings) * weather_intensity.y * wet * 0.3);
#endif
#ifdef SPECULAR
    float gloss = pow(max(dot(normal, normalize(toEye + _SunDirection.xyz)), 0.0), 24.0);
    color += _SunColor.rgb * gloss * 0.12;
#endif
#endif
    o_color = vec4(finished(shadowed(color, v_world)), 1.0);
}

#endif
