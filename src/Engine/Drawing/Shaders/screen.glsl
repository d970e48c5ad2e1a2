// A finished image, drawn again with a change.
#ifdef VERTEX

out vec2 v_uv;

void main()
{
    vec2 position = vec2(gl_VertexID & 1, gl_VertexID >> 1) * 2.0;
    v_uv = position;
    gl_Position = vec4(position * 2.0 - 1.0, 0.0, 1.0);
}

#else

in vec2 v_uv;
uniform sampler2D _MainTex;
#ifdef BLOOM
uniform float _Threshold;
uniform float _Intensity;
uniform float _BlurSize;
#endif
#ifdef BLUR
uniform vec4 _Center;
uniform float _BlurWidth;
uniform float _BlurStrength;
#endif

void main()
{
    vec4 color = texture(_MainTex, v_uv);
#ifdef GRAY
    color.rgb = vec3(dot(color.rgb, vec3(0.299, 0.587, 0.114)));
#endif
#ifdef BLOOM
    // A size of 1 puts four pixels between the samples.
    vec2 spacing = 4.0 * _BlurSize / vec2(textureSize(_MainTex, 0));
    vec4 glow = vec4(0.0);
    for (int y = -2; y <= 2; y++)
    {
        for (int x = -2; x <= 2; x++)
        {
            vec3 excess = max(textureLod(_MainTex, v_uv + vec2(x, y) * spacing, 0.0).rgb - _Threshold, 0.0);
            glow += vec4(excess, 1.0) / (1.0 + float(x * x + y * y));
        }
    }

    color.rgb += glow.rgb / glow.a * _Intensity;
#endif
#ifdef BLUR
    vec2 way = _Center.xy - v_uv;
    float distance = length(way);
    vec3 smeared = color.rgb;
    for (int i = 1; i <= 7; i++)
        smeared += textureLod(_MainTex, v_uv + way * (float(i) * 0.02 * _BlurWidth), 0.0).rgb;
    color.rgb = mix(color.rgb, smeared / 8.0, clamp(distance * _BlurStrength, 0.0, 1.0));
#endif
    o_color = color;
}

#endif
