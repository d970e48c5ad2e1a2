// Blocks of 16 × 16 finished pixels with their depths, eight to a row of the texture.
#ifdef VERTEX

flat out ivec4 v_block;

void main()
{
    // Where the point stands, and the first pixel of its block.
    vec4 point = a_normal;
    v_block = ivec4(point.zw, (gl_VertexID & 7) << 8, gl_VertexID >> 3);
    gl_Position = vec4(point.xy, 0.0, 1.0);
    gl_PointSize = 16.0;
}

#else

flat in ivec4 v_block;
uniform highp usampler2D _Blocks;

void main()
{
    ivec2 at = ivec2(gl_FragCoord.xy) - v_block.xy;
    uvec2 pixel = texelFetch(_Blocks, ivec2(v_block.z + (at.y << 4) + at.x, v_block.w), 0).xy;
    if (pixel.x == 0u || (at.x | at.y) < 0)
        discard;
    o_color = vec4(vec3(ivec3(uvec3(pixel.x, pixel.x >> 8, pixel.x >> 16) & 255u)) * (1.0 / 255.0), 1.0);
    gl_FragDepth = uintBitsToFloat(pixel.y);
}

#endif
