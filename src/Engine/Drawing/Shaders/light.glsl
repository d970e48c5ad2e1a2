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

#ifdef FRAGMENT

#ifdef PROJECTEDSHADOW
uniform mat4 shadow_projector;
uniform sampler2D _Shadow;
uniform sampler2D _ShadowFade;
uniform float _ShadowStrength;
uniform vec4 _ShadowColor;

vec3 shadowed(vec3 color, vec3 world)
{
    vec2 at = (shadow_projector * vec4(world, 1.0)).xy * 0.5 + 0.5;
    if (at.x <= 0.0 || at.x >= 1.0 || at.y <= 0.0 || at.y >= 1.0)
        return color;
    const float step = 0.6 / 1024.0;
    float shadow = texture(_Shadow, at + vec2(step, -step)).r + texture(_Shadow, at - vec2(step, -step)).r;
    return mix(color, _ShadowColor.rgb, shadow * 0.5 * texture(_ShadowFade, at).r * _ShadowStrength);
}
#else
vec3 shadowed(vec3 color, vec3 world) { return color; }
#endif

vec3 fogged(vec3 color, vec3 world)
{
#ifdef FOG
    vec3 way = world - _Eye.xyz;
    float distance = length(way);
    float amount = clamp((distance - _Fog.x) * _Fog.y, 0.0, 1.0);
    color = mix(color, horizon(way / distance), amount * (2.0 - amount));
#endif
    return color;
}

vec3 dimmed(vec3 color)
{
#ifdef BRIGHTNESS
    color *= min(_Brightness.rgb * 2.0, vec3(1.0));
#endif
    return color;
}

// The last steps of everything that stands in the world.
vec3 finished(vec3 color, vec3 world) { return dimmed(fogged(color, world)); }

#endif
