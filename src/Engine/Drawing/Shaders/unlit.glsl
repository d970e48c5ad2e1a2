// Picture times colours: signs, lines, trails, world sprites, particles.
#ifdef VERTEX

out vec2 v_uv;
out vec4 v_color;
#ifdef MASK
out vec2 v_screen;
#endif
#ifdef HAZE
out vec4 v_haze;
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
#ifdef HAZE
    // What is drawn here is small or near, so that the corners know enough.
    vec3 way = world - _Eye.xyz;
    float distance = length(way), haze = clamp((distance - _Haze.x) * _Haze.y, 0.0, 1.0);
    v_haze = vec4(horizon(way / distance), haze * (2.0 - haze));
#endif
    gl_Position = _ViewProjection * vec4(world, 1.0);
#ifdef MASK
    v_screen = gl_Position.xy / gl_Position.w;
#endif
}

#else

in vec2 v_uv;
in vec4 v_color;
#ifdef HAZE
in vec4 v_haze;
#endif
#ifdef MASK
in vec2 v_screen;
uniform vec4 _Mask;
#endif
#ifdef PICTURE
uniform sampler2D _MainTex;
#endif

void main()
{
#ifdef MASK
    if (v_screen.x < _Mask.x || v_screen.y < _Mask.y || v_screen.x > _Mask.z || v_screen.y > _Mask.w)
        discard;
#endif
    vec4 color = v_color;
#ifdef PICTURE
    color *= texture(_MainTex, v_uv);
#endif
#ifdef HAZE
    color.rgb = mix(color.rgb, v_haze.rgb, v_haze.a);
#endif
    o_color = color;
}

#endif
