// Houses, trees, cloth: a texture lit by sun and environment. What a variant does not need is not passed to the fragment stage:
// each value costs time for every triangle.
#if defined(PROJECTEDSHADOW) || defined(SPECULAR)
#define NEEDSPOSITION
#endif
#if defined(OPAQUE) && !defined(CUTOUT)
#define NOALPHA
#define LIGHT vec3
#else
#define LIGHT vec4
#endif

// Where nothing is added to texture times light, the light and the fog can be dimmed beforehand.
#if !defined(NEEDSPOSITION) && !defined(EMISSIVE) && !defined(EMISSIONMAP) && !defined(RAIN)
#define DIMMEDEARLY
#endif

#ifdef VERTEX

out vec2 v_uv;
out LIGHT v_light;
#ifdef NEEDSPOSITION
out vec3 v_world;
#endif
#ifdef EMISSIVE
out vec3 v_color;
#endif
#ifdef SPECULAR
out vec3 v_normal;
#endif
#ifdef RAIN
out vec2 v_ground;
out vec3 v_sheen;
flat out vec4 v_rain;
uniform sampler2D _WeatherCtrlTex0;
uniform vec4 weather_intensity;
uniform float SmoothnessRate;
#endif

void main()
{
    vec3 world, normal;
    place(world, normal);
#ifdef SWAY
    // The higher above its root, the further a tree bends; leaves tremble on their own.
    vec2 root = vec2(i_x.w, i_z.w);
    float height = max(world.y - i_y.w, 0.0);
    float gust = sin(FrameTime * 0.9 + root.x * 0.3 + root.y * 0.2) + 0.4 * sin(FrameTime * 2.3 + root.x);
    world.xz += vec2(0.012, 0.007) * gust * height + 0.01 * height * sin(FrameTime * 3.1 + world.zx * 2.0 + world.y);
#endif
#ifdef FLAP
    // Held along its upper edge.
    float free = 1.0 - a_uv.y;
    world += normal * free * (0.14 * sin(FrameTime * 3.2 + a_uv.x * 5.0 + free * 2.5) + 0.05 * sin(FrameTime * 7.1 + a_uv.x * 9.0));
#endif
#ifdef DOUBLESIDED
    if (dot(normal, _Eye.xyz - world) < 0.0)
        normal = -normal;
    // Light shines through leaves and cloth.
    float sun = 0.35 + 0.65 * max(dot(normal, _SunDirection.xyz), 0.0);
#else
    float sun = max(dot(normal, _SunDirection.xyz), 0.0);
#endif
    vec4 color = a_color * i_color;
    v_light.rgb = sceneryLight(normal, sun);
#ifndef NOALPHA
    v_light.a = color.a;
#endif
#ifdef EMISSIVE
    v_color = color.rgb;
#else
    v_light.rgb *= color.rgb;
#endif
    passOn(world);
#ifdef DIMMEDEARLY
    v_light.rgb = dimmed(v_light.rgb);
#ifdef FOG
    v_fog.rgb = dimmed(v_fog.rgb);
#endif
#endif
    v_uv = a_uv;
#ifdef NEEDSPOSITION
    v_world = world;
#endif
#ifdef SPECULAR
    v_normal = normal;
#endif
#ifdef RAIN
    vec3 toEye = normalize(_Eye.xyz - world);
    float glance = 1.0 - max(dot(normal, toEye), 0.0);
    v_ground = world.xz;
    v_rain = vec4(weather_intensity.xy, FrameTime * 3.0, float(textureSize(_WeatherCtrlTex0, 0).x));
    // Rain clouds are paler than the sky behind them.
    vec3 clouds = mix(skyColor(reflect(-toEye, normal)), vec3(0.6, 0.75, 1.0), 0.6);
    v_sheen = clouds * weather_intensity.x * clamp(SmoothnessRate, 0.0, 1.0) * (0.15 + 0.7 * glance);
#endif
    gl_Position = _ViewProjection * vec4(world, 1.0);
}

#else

in vec2 v_uv;
in LIGHT v_light;
#ifdef NEEDSPOSITION
in vec3 v_world;
#endif
#ifdef EMISSIVE
in vec3 v_color;
#endif
#ifdef SPECULAR
in vec3 v_normal;
#endif
#ifdef TEXTURED
uniform sampler2D _MainTex;
#endif
#ifdef RAIN
in vec2 v_ground;
in vec3 v_sheen;

// Wetness, the strength of the rings, their clock, and the side of their texture.
flat in vec4 v_rain;
uniform sampler2D _WeatherCtrlTex0;

// Water darkens the ground and deepens its colours. It stands in patches, which mirror the sky and in which drops draw rings.
// Ground fills the screen, so this gets by with a single texel.
vec3 wetted(vec3 color, vec3 surface)
{
    vec2 at = v_ground;
    float hollow = wave(at.x * 1.3 + wave(at.y * 2.3) * 0.9) * wave(at.y * 1.9 + wave(at.x * 0.8) * 1.4);
    // Grass soaks it up.
    float pool = smoothstep(0.0, 0.9, hollow) * clamp(0.7 + (surface.r - surface.g) * 12.0, 0.3, 1.0);

    // The rings fade and begin anew elsewhere, in each square of the ground at another time. None lies across a border.
    vec2 square = at * 0.4, inside = 0.5 - abs(fract(square) - 0.5);
    float beat = v_rain.z + dot(floor(square), vec2(0.37, 0.61));
    vec2 lean = texelFetch(_WeatherCtrlTex0, ivec2(fract(at * 0.2 + floor(beat) * vec2(0.37, 0.61)) * v_rain.w), 0).rg * 2.0 - 1.0;
    float rings = dot(lean, lean) * (1.0 - fract(beat)) * min(inside.x * inside.y * 16.0, 1.0) * v_rain.y;

    color = mix(color, color * (0.45 + 0.75 * color), v_rain.x);
    return color + v_sheen * (0.1 + pool * (0.45 + color * 1.5) + rings * (1.0 + pool * 2.0));
}
#endif

void main()
{
#ifdef TEXTURED
    vec4 surface = texture(_MainTex, v_uv);
#else
    vec4 surface = vec4(1.0);
#endif
#ifdef NOALPHA
    surface.a = 1.0;
#else
    surface.a *= v_light.a;
#endif
#ifdef EMISSIVE
    surface.rgb *= v_color;
#endif
#ifdef CUTOUT
#ifdef ALPHATOCOVERAGE
    // How much of the pixel the edge leaves, in place of all or nothing.
    surface.a = clamp((surface.a - _Cutoff) / max(fwidth(surface.a), 0.001) + 0.5, 0.0, 1.0);
#else
    surface.a = step(_Cutoff, surface.a);
#endif
#endif
    vec3 light = baked(v_light.rgb);
#ifdef EMISSIVE
    float brightest = max(max(surface.r, surface.g), surface.b);
    light = max(light, vec3(smoothstep(0.72, 0.92, brightest) * 1.15));
#endif
    vec3 color = surface.rgb * light + emission(v_uv);
#ifdef RAIN
    color = wetted(color, surface.rgb);
#endif
#ifdef SPECULAR
    vec3 toEye = normalize(_Eye.xyz - v_world);
    vec3 normal = normalize(v_normal);
    float gloss = max(dot(normal, normalize(toEye + _SunDirection.xyz)), 0.0);
    gloss *= gloss;
    gloss *= gloss;
    gloss *= gloss;
    color += _SunColor.rgb * gloss * gloss * 0.3 * (0.3 + surface.g);
#endif
#ifdef NEEDSPOSITION
    color = shadowed(color, v_world);
#endif
#ifdef CUTOUT
    if (surface.a <= 0.0)
        discard;
#endif
#ifdef DIMMEDEARLY
    o_color = vec4(fogged(color), surface.a);
#else
    o_color = vec4(finished(color), surface.a);
#endif
}

#endif
