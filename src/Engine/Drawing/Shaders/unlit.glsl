// Picture times colours: signs, lines, trails, world sprites, particles.
#ifdef VERTEX

out vec2 v_uv;
out vec4 v_color;
#ifdef MASK
out vec2 v_screen;
#endif
#ifdef FOG
out vec4 v_fog;
#endif

#ifdef FRAMES
uniform float _Columns;
uniform float _Rows;
uniform float _Speed;
#endif

void main()
{
    vec3 world, normal;
    place(world, normal);
#ifdef PARTICLE
    v_uv = i_values.xy + a_uv * (i_values.zw + vec2(i_values.z + i_values.w == 0.0 ? 1.0 : 0.0));
#else
    v_uv = a_uv;
#endif
#ifdef FRAMES
    // From left to right, the upper row first.
    float frame = floor(mod(FrameTime * _Speed, _Columns * _Rows));
    float row = floor(frame / _Columns);
    v_uv = (v_uv + vec2(frame - row * _Columns, _Rows - 1.0 - row)) / vec2(_Columns, _Rows);
#endif
    v_color = a_color * i_color;
#ifdef FOG
    // What is drawn here is small or near, so that the corners know enough.
    vec3 way = world - _Eye.xyz;
    float distance = length(way), fog = clamp((distance - _Fog.x) * _Fog.y, 0.0, 1.0);
    v_fog = vec4(horizon(way / distance), fog * (2.0 - fog));
#endif
    gl_Position = _ViewProjection * vec4(world, 1.0);
#ifdef MASK
    v_screen = gl_Position.xy / gl_Position.w;
#endif
}

#else

in vec2 v_uv;
in vec4 v_color;
#ifdef FOG
in vec4 v_fog;
#endif
#ifdef MASK
in vec2 v_screen;
uniform vec4 _Mask;
#endif
#ifdef TEXTURED
uniform sampler2D _MainTex;
#endif

void main()
{
#ifdef MASK
    if (v_screen.x < _Mask.x || v_screen.y < _Mask.y || v_screen.x > _Mask.z || v_screen.y > _Mask.w)
        discard;
#endif
    vec4 color = v_color;
#ifdef TEXTURED
    color *= texture(_MainTex, v_uv);
#endif
#ifdef FOG
    color.rgb = mix(color.rgb, v_fog.rgb, v_fog.a);
#endif
    o_color = color;
}

#endif
