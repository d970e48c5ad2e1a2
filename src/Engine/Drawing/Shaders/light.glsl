// Sun, environment, fog, sky and the projected shadow: what gives the world its time of day.
uniform vec4 _SunColor;
uniform vec4 _SunDirection;
uniform vec4 _SkyTop;
uniform vec4 _SkyHorizon;
uniform vec4 _SkyGlow;
uniform vec4 _Fog;
uniform vec4 _Environment[9];
uniform vec4 _Brightness;

// Light from all around, for a surface that looks along the normal. The values come out of the environment matrices once a frame.
vec3 environment(vec3 n)
{
    return _Environment[0].rgb + _Environment[1].rgb * n.x + _Environment[2].rgb * n.y + _Environment[3].rgb * n.z
        + _Environment[4].rgb * (n.x * n.y) + _Environment[5].rgb * (n.y * n.z) + _Environment[6].rgb * (n.z * n.x)
        + _Environment[7].rgb * (n.x * n.x) + _Environment[8].rgb * (n.y * n.y);
}

// The colour low in the sky, warmer towards the sun.
vec3 horizon(vec3 direction)
{
    float near = max(dot(direction, _SunDirection.xyz) * 0.6 + 0.4, 0.0);
    near *= near;
    return mix(_SkyHorizon.rgb, _SkyGlow.rgb, near * near * _SkyGlow.a);
}

vec3 skyColor(vec3 direction)
{
    float height = clamp(direction.y * 1.8, 0.0, 1.0);
    height = 1.0 - (1.0 - height) * (1.0 - height);
    return mix(horizon(direction), _SkyTop.rgb, height);
}

// The vertex stage calls passOn(world); the fragment stage then has fogged(), dimmed() and baked().
#ifdef VERTEX

// A software driver reads a uniform anew for every few pixels, which takes longer than reading a flat value.
#ifdef BRIGHTNESS
flat out vec3 v_brightness;
#endif
#ifdef FOG
out vec4 v_fog;
#endif
#ifdef LIGHTMAP
out vec2 v_lightMapUv;
#endif

vec3 dimmed(vec3 color)
{
#ifdef BRIGHTNESS
    color *= min(_Brightness.rgb * 2.0, vec3(1.0));
#endif
    return color;
}

void passOn(vec3 world)
{
#ifdef BRIGHTNESS
    v_brightness = dimmed(vec3(1.0));
#endif
#ifdef FOG
    // By depth and not yet clamped: that interpolates exactly, however large a triangle is.
    vec3 ray = world - _Eye.xyz;
    v_fog = vec4(horizon(normalize(ray)), (dot(ray, _EyeForward.xyz) - _Fog.x) * _Fog.y);
#endif
#ifdef LIGHTMAP
    v_lightMapUv = a_lightMapUv * i_values.xy + i_values.zw;
#endif
}

// Colour and amount, after passOn(). Small triangles can mix the fog in here, and pass on fewer values.
vec4 vertexFog()
{
#ifdef FOG
    float amount = clamp(v_fog.a, 0.0, 1.0);
    return vec4(v_fog.rgb, amount * (2.0 - amount));
#else
    return vec4(0.0);
#endif
}

// Sun and environment at a vertex, unless a light map holds them.
vec3 sceneryLight(vec3 normal, float sun)
{
#ifdef LIGHTMAP
    return vec3(1.0);
#else
    return environment(normal) + _SunColor.rgb * sun;
#endif
}

#else

#ifdef LIGHTMAP
in vec2 v_lightMapUv;
uniform sampler2D _LightMap;

vec3 baked(vec3 light) { return light * texture(_LightMap, v_lightMapUv).rgb * 2.0; }
#else
vec3 baked(vec3 light) { return light; }
#endif

#ifdef EMISSIONMAP
uniform sampler2D _EmissionMap;
uniform vec4 _EmissionColor;

vec3 emission(vec2 uv) { return texture(_EmissionMap, uv).rgb * _EmissionColor.rgb; }
#else
vec3 emission(vec2 uv) { return vec3(0.0); }
#endif

#ifdef PROJECTEDSHADOW
uniform mat4 shadow_projector;
uniform sampler2D _Shadow;
uniform sampler2D _ShadowFade;
uniform float _ShadowStrength;
uniform vec4 _ShadowColor;

// The lookups name their mipmap level, since they stand in a branch.
vec3 shadowed(vec3 color, vec3 world)
{
    vec2 at = (shadow_projector * vec4(world, 1.0)).xy * 0.5 + 0.5;
    if (at.x <= 0.0 || at.x >= 1.0 || at.y <= 0.0 || at.y >= 1.0)
        return color;
    return mix(color, _ShadowColor.rgb, textureLod(_Shadow, at, 0.0).r * textureLod(_ShadowFade, at, 0.0).r * _ShadowStrength);
}
#else
vec3 shadowed(vec3 color, vec3 world) { return color; }
#endif

#ifdef FOG
in vec4 v_fog;

float fogAmount()
{
    float amount = clamp(v_fog.a, 0.0, 1.0);
    return amount * (2.0 - amount);
}

vec3 fogged(vec3 color) { return mix(color, v_fog.rgb, fogAmount()); }
#else
float fogAmount() { return 0.0; }

vec3 fogged(vec3 color) { return color; }
#endif

#ifdef BRIGHTNESS
flat in vec3 v_brightness;

vec3 dimmed(vec3 color) { return color * v_brightness; }
#else
vec3 dimmed(vec3 color) { return color; }
#endif

// The last steps of everything that stands in the world.
vec3 finished(vec3 color) { return dimmed(fogged(color)); }

#endif
