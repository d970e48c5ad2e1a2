// Everything on a canvas: texture times colour.
#ifdef VERTEX

out vec2 v_uv;
out vec4 v_color;
#ifdef FOCUSHOLE
out vec2 v_local;
uniform mat4 _ToImage;
#endif

void main()
{
    v_uv = a_uv;
    v_color = a_color * i_color;
#ifdef FOCUSHOLE
    v_local = (_ToImage * vec4(a_position, 1.0)).xy;
#endif
    gl_Position = _ViewProjection * vec4(a_position, 1.0);
}

#else

in vec2 v_uv;
in vec4 v_color;
uniform sampler2D _MainTex;
#ifdef FOCUSHOLE
in vec2 v_local;
uniform vec4 _Center;
uniform float _Silder;
uniform float _BlurRadius;
#endif

void main()
{
#ifdef TEXTURED
    vec4 color = texture(_MainTex, v_uv);
#else
    vec4 color = vec4(1.0);
#endif
#ifdef PREMULTIPLIED
    // A render texture holds colours that alpha is already multiplied into.
    color *= vec4(v_color.rgb * v_color.a, v_color.a);
#else
    color *= v_color;
#endif
#ifdef GRAY
    color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
#endif
#ifdef FOCUSHOLE
    color.a *= smoothstep(0.0, max(_BlurRadius, 1.0), distance(v_local, _Center.xy) - _Silder * 0.5);
    // At a diameter of 2000 the screen is open, also where the circle doesn't reach.
    color.a *= 1.0 - smoothstep(1200.0, 1990.0, _Silder);
#endif
    o_color = color;
}

#endif
