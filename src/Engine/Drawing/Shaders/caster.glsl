// Plain white: the shadow that a character casts on the ground.
#ifdef VERTEX

out vec2 v_uv;

void main()
{
    vec3 world, normal;
    place(world, normal);
    v_uv = a_uv;
    gl_Position = _ViewProjection * vec4(world, 1.0);
}

#else

in vec2 v_uv;
#ifdef CUTOUT
uniform sampler2D _MainTex;
#endif

void main()
{
#ifdef CUTOUT
    if (texture(_MainTex, v_uv).a < _Cutoff)
        discard;
#endif
    o_color = vec4(1.0);
}

#endif
