// Characters. They are lit for each vertex, and for each pixel only where a normal map or a gloss map asks for it.
// CrowdShading.cs lights the plain ones in the same way.
#if defined(NORMALMAP) || defined(GLOSS)
#define PERPIXEL
#endif

// The usual character passes on as little as it can, since each value costs time for every triangle: lit colour and flash in one.
#if defined(OPAQUE) && !defined(PERPIXEL) && !defined(CUTOUT)
#define PREMIXED
#endif

uniform vec4 shadow_light_new;
uniform vec4 shadow_light_newdir;
uniform vec4 ShadowLightAttr[4];
uniform vec4 _CC_LAPE;
uniform vec4 _CC_NMRB;
uniform vec4 metallic_color;
#ifdef RAIN
uniform vec4 weather_intensity;
#endif

#ifdef OWNLIGHTS
uniform vec4 _Light1Color;
uniform vec4 _Light1Direction;
uniform float _Intensity1;
uniform vec4 _Light2Color;
uniform vec4 _Light2Direction;
uniform float _Intensity2;
#endif

vec3 directLight(vec3 n)
{
#if defined(PORTRAITLIGHT)
    // The same in every portrait: a warm key from the upper left, a cool sky, a soft fill from the front.
    return vec3(0.46, 0.47, 0.52) + vec3(0.08, 0.09, 0.12) * n.y
        + vec3(0.56, 0.52, 0.45) * max(dot(n, vec3(-0.48, 0.56, -0.68)), 0.0) + vec3(0.16, 0.13, 0.11) * max(-n.z, 0.0);
#elif defined(OWNLIGHTS)
    return environment(n) * 0.75
        + _Light1Color.rgb * (_Intensity1 * 0.8 * max(dot(n, normalize(_Light1Direction.xyz)), 0.0))
        + _Light2Color.rgb * (_Intensity2 * 0.3 * max(dot(n, normalize(_Light2Direction.xyz)), 0.0));
#else
    vec3 direct = shadow_light_new.rgb * max(-dot(n, shadow_light_newdir.xyz), 0.0) * 0.42
        + ShadowLightAttr[0].rgb * max(-dot(n, ShadowLightAttr[2].xyz), 0.0) * 0.12
        + ShadowLightAttr[1].rgb * max(-dot(n, ShadowLightAttr[3].xyz), 0.0) * 0.12;
    return direct * _CC_LAPE.x + environment(n) * _CC_LAPE.y;
#endif
}

// With the sky's light on the rim. Wet cloth is darker, and glistens at its edges and where the rain falls on it.
vec3 characterLight(vec3 normal, vec3 toEye)
{
    float edge = 1.0 - max(dot(normal, toEye), 0.0);
    vec3 sky = environment(vec3(0.0, 1.0, 0.0));
    vec3 light = directLight(normal) + sky * edge * edge * edge * (0.25 + _CC_NMRB.w) * _CC_LAPE.y;
#ifdef RAIN
    float wet = clamp(weather_intensity.x, 0.0, 1.0);
    light = light * (1.0 - 0.35 * wet) + sky * wet * edge * edge * (0.6 + 0.6 * max(normal.y, 0.0));
#endif
    return light;
}

#ifdef VERTEX

out vec2 v_uv;
out vec4 v_color;
out vec3 v_light;
out vec3 v_world;
#ifdef PERPIXEL
out vec3 v_normal;
#endif
#ifdef TWOSETS
out float v_set;
#endif
out vec2 v_values;

// The depth prepass is another program, and must find the very same depth.
invariant gl_Position;

void main()
{
    vec3 world, normal;
    place(world, normal);
    passOn(world);
#ifdef DOUBLESIDED
    if (dot(normal, _Eye.xyz - world) < 0.0)
        normal = -normal;
#endif
    v_uv = a_uv;
    v_color = i_color;
#ifdef VERTEXCOLOR
    v_color *= a_color;
#endif
#ifdef DEPTHPREPASS
    // A character that fades as a whole still hides its own far side.
    v_color.a /= max(i_color.a, 0.001);
#endif
    v_world = world;
    v_values = i_values.xy;
#ifdef TWOSETS
    v_set = a_color.r;
#endif
#ifdef PERPIXEL
    v_normal = normal;
    v_light = vec3(1.0);
#else
    v_light = characterLight(normal, normalize(_Eye.xyz - world));
#endif
#ifdef PREMIXED
    v_color = vec4(v_color.rgb * v_light, i_values.x);
#endif
    gl_Position = _ViewProjection * vec4(world, 1.0);
}

#else

in vec2 v_uv;
in vec4 v_color;
in vec3 v_light;
in vec3 v_world;
#ifdef PERPIXEL
in vec3 v_normal;
#endif
#ifdef TWOSETS
in float v_set;
#endif
in vec2 v_values;

// Declares what MAIN, NORMALTEXTURE and GLOSSTEXTURE read. With two texture sets, the red of the vertex colour chooses.
SAMPLERS

#ifdef DISSOLVE
uniform sampler2D _DissolveTex;
#endif
uniform vec4 _TransColor;

void main()
{
#ifdef SILHOUETTE
    o_color = _TransColor;
#elif defined(DEPTHPREPASS)
    // Clear pixels hide nothing.
    if ((MAIN * v_color).a < _Cutoff)
        discard;
    o_color = vec4(0.0);
#else
    vec4 surface = MAIN * v_color;
#ifdef PREMIXED
    vec3 light = vec3(1.0);
    float flash = v_color.a;
#else
    vec3 light = v_light;
    float flash = v_values.x;
#endif
    vec3 shine = vec3(0.0);
#ifdef PERPIXEL
    vec3 normal = normalize(v_normal);
    vec3 toEye = normalize(_Eye.xyz - v_world);
#ifdef NORMALMAP
    vec3 bump = NORMALTEXTURE.xyz * 2.0 - 1.0;
    vec3 px = dFdx(v_world), py = dFdy(v_world);
    vec2 ux = dFdx(v_uv), uy = dFdy(v_uv);
    vec3 along = px * uy.y - py * ux.y;
    vec3 across = py * ux.x - px * uy.x;
    float size = inversesqrt(max(max(dot(along, along), dot(across, across)), 1e-20));
    float side = sign(ux.x * uy.y - ux.y * uy.x + 1e-30);
    normal = normalize(normal * max(bump.z, 0.1) + (along * bump.x + across * bump.y) * (size * side * _CC_NMRB.x));
#endif
    light = characterLight(normal, toEye);
#ifdef GLOSS
    // Red gloss, green reflection, blue smoothness, alpha glow.
    vec4 gloss = GLOSSTEXTURE;
#ifdef RAIN
    gloss.xyz = min(gloss.xyz + weather_intensity.x * vec3(0.3, 0.1, 0.3), vec3(1.0));
#endif
    float sharp = mix(6.0, 60.0, gloss.b);
    vec3 toLight = -shadow_light_newdir.xyz;
    shine = shadow_light_new.rgb * pow(max(dot(normal, normalize(toEye + toLight)), 0.0), sharp) * gloss.r * 0.5 * _CC_LAPE.z
        + skyColor(reflect(-toEye, normal)) * surface.rgb * metallic_color.rgb * gloss.g * 0.6 * _CC_LAPE.z
        + surface.rgb * gloss.a * _CC_LAPE.w;
#endif
#endif
    vec3 color = surface.rgb * light + shine + emission(v_uv);
#ifndef PORTRAITLIGHT
    color = finished(color);
#endif
#ifdef DISSOLVE
    // The character burns away; a glowing seam runs ahead of the holes.
    float noise = texture(_DissolveTex, v_uv).r * 0.998 + 0.001;
    if (noise < v_values.y)
        discard;
    color = mix(color, vec3(1.0, 0.55, 0.15), v_values.y > 0.0 ? 1.0 - smoothstep(0.0, 0.08, noise - v_values.y) : 0.0);
#endif
#ifdef CUTOUT
    if (surface.a < _Cutoff)
        discard;
#endif
#ifdef OPAQUE
    surface.a = 1.0;
#endif
    o_color = vec4(color + flash, surface.a);
#endif
}

#endif
