// Texture times colours: signs, lines, trails, world sprites, particles.
// What blends is small and lies in many layers, so it takes its fog at the vertices.
#if defined(FOG) && !defined(OPAQUE) && !defined(ADDITIVE) && defined(TEXTURED)
#define ADDSFOG
#endif

#ifdef VERTEX

#ifdef ADDSFOG
out vec3 v_added;
#endif
out vec2 v_uv;
out vec4 v_color;
#ifdef MASK
out vec2 v_screen;
#endif

#ifdef FLIPBOOK
uniform float _Columns;
uniform float _Rows;
uniform float _Speed;
#endif

void main()
{
    vec3 world, normal;
    place(world, normal);
#ifdef PARTICLE
    v_uv = i_values.xy + a_uv * i_values.zw;
#else
    v_uv = a_uv;
#endif
#ifdef FLIPBOOK
    // From left to right, the upper row first.
    float frame = floor(mod(FrameTime * _Speed, _Columns * _Rows));
    float row = floor(frame / _Columns);
    v_uv = (v_uv + vec2(frame - row * _Columns, _Rows - 1.0 - row)) / vec2(_Columns, _Rows);
#endif
    v_color = a_color * i_color;
    passOn(world);
    vec4 fog = vertexFog();
#ifdef ADDITIVE
    // Light fades to nothing in the fog; the fog's colour is already there, behind it.
    v_color.a *= 1.0 - fog.a;
#elif defined(ADDSFOG)
    v_color.rgb *= 1.0 - fog.a;
    v_added = fog.rgb * fog.a;
#elif !defined(OPAQUE)
    v_color.rgb = mix(v_color.rgb, fog.rgb, fog.a);
#endif
    gl_Position = _ViewProjection * vec4(world, 1.0);
#ifdef MASK
    v_screen = gl_Position.xy / gl_Position.w;
#endif
}

#else

#ifdef ADDSFOG
in vec3 v_added;
#endif
in vec2 v_uv;
in vec4 v_color;
#ifdef MASK
in vec2 v_screen;
uniform vec4 _Mask;
#endif
#ifdef TEXTURED
uniform sampler2D _MainTex;
#endif

void main()
{
    vec4 color = v_color;
#ifdef TEXTURED
    color *= texture(_MainTex, v_uv);
#endif
#ifdef MASK
    if (v_screen.x < _Mask.x || v_screen.y < _Mask.y || v_screen.x > _Mask.z || v_screen.y > _Mask.w)
        discard;
#endif
#ifdef CUTOUT
    if (color.a < _Cutoff)
        discard;
#endif
#ifdef ADDSFOG
    color.rgb += v_added;
#elif defined(OPAQUE)
    color.rgb = fogged(color.rgb);
#endif
    o_color = color;
}

#endif
