// A river: ripples wander over it, it mirrors the sky and lets the bed shine through where one looks down on it. With a texture it mirrors
// that: what a camera sees that stands as far below the water as the eye is above it.
#ifdef VERTEX

out vec3 v_world;
flat out vec4 v_deep;
#ifdef TEXTURED
out vec3 v_screen;
#endif

void main()
{
    vec3 world, normal;
    place(world, normal);
    passOn(world);
    v_world = world;
    v_deep = vec4(i_color.rgb * (environment(vec3(0.0, 1.0, 0.0)) * 0.75 + _SunColor.rgb * 0.2), i_color.a);
    gl_Position = _ViewProjection * vec4(world, 1.0);
#ifdef TEXTURED
    v_screen = gl_Position.xyw;
#endif
}

#else

in vec3 v_world;
flat in vec4 v_deep;
#ifdef TEXTURED
in vec3 v_screen;
uniform sampler2D _MainTex;
#endif

// The slope of two crossing trains of waves.
vec2 slope(vec2 at, float size, float speed)
{
    vec2 a = at * size + vec2(FrameTime * speed, FrameTime * speed * 0.4);
    return vec2(wave(a.x + 1.7 * wave(a.y * 0.63)), wave(a.y * 1.13 + 1.3 * wave(a.x * 0.71)));
}

void main()
{
    vec3 way = v_world - _Eye.xyz;
    float distance = length(way);
    vec3 toEye = -way / distance;

    // Far ripples are smaller than a pixel; they blur into a calm mirror.
    float calm = 1.0 / (1.0 + distance * 0.045);
    vec2 at = v_world.xz, crossed = vec2(at.x * 0.8 - at.y * 0.6, at.x * 0.6 + at.y * 0.8);
    vec2 tilt = slope(at, 1.3, 0.9) * 0.05 * calm + slope(crossed, 3.1, -1.3) * 0.045 * calm
        + slope(crossed.yx, 6.7, 1.9) * 0.035 * calm * calm;
    vec3 normal = normalize(vec3(tilt.x, 1.0, tilt.y));

    vec3 mirrored = reflect(-toEye, normal);
    mirrored.y = abs(mirrored.y);
    float glance = 1.0 - max(dot(normal, toEye), 0.0);
    float mirror = 0.06 + 0.86 * glance * glance * glance;
#ifdef TEXTURED
    vec2 screen = v_screen.xy / v_screen.z * vec2(0.5, -0.5) + 0.5;
    vec3 seen = texture(_MainTex, screen + tilt * vec2(0.07, 0.3)).rgb;

    // Real water mirrors next to nothing from above. Whoever pays for the reflection pass wants to see it from there too.
    mirror = max(mirror, 0.45);
#else
    vec3 seen = skyColor(mirrored);
#endif
    vec3 color = mix(v_deep.rgb, seen, mirror);
    float glint = max(dot(mirrored, _SunDirection.xyz), 0.0);
    glint *= glint;
    glint *= glint;
    glint *= glint;
    glint *= glint;
    glint *= glint;
    glint *= glint;
    color += _SunColor.rgb * glint * glint * 0.9;

    // Water has few vertices, so it finds the fog's colour for each pixel.
    color = mix(color, horizon(-toEye), fogAmount());
#ifdef OPAQUE
    o_color = vec4(dimmed(color), 1.0);
#else
    o_color = vec4(dimmed(color), clamp(0.72 + mirror, 0.0, 1.0) * v_deep.a);
#endif
}

#endif
