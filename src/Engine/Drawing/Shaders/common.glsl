// What every program begins with. VERTEX or FRAGMENT and the features of the variant are defined before this line.
uniform mat4 _ViewProjection;
uniform vec4 _Eye;
uniform vec4 _EyeForward;
uniform float FrameTime;

// Nearly a sine, in a few steps. Software drivers take ten times as long for the real one.
float wave(float angle)
{
    float phase = fract(angle * 0.15915494) * 2.0 - 1.0;
    return 4.0 * phase * (abs(phase) - 1.0);
}

#ifdef VERTEX

layout(location = 0) in vec3 a_position;
layout(location = 1) in vec4 a_normal;
layout(location = 2) in vec2 a_uv;
layout(location = 3) in vec4 a_color;
layout(location = 4) in vec4 a_bones;
layout(location = 5) in vec4 a_weights;

// One for each drawn copy: the place in the world, colour, and flash, dissolve and first bone.
layout(location = 6) in vec4 i_x;
layout(location = 7) in vec4 i_y;
layout(location = 8) in vec4 i_z;
layout(location = 9) in vec4 i_color;
layout(location = 10) in vec4 i_values;

#ifdef LIGHTMAP
layout(location = 11) in vec2 a_lightMapUv;
#endif

#ifdef SKINNED

uniform highp sampler2D _Bones;

void addBone(float bone, float weight, inout vec4 x, inout vec4 y, inout vec4 z)
{
    int at = int(i_values.z + bone);
    ivec2 pixel = ivec2((at & 255) * 3, at >> 8);
    x += texelFetch(_Bones, pixel, 0) * weight;
    y += texelFetch(_Bones, pixel + ivec2(1, 0), 0) * weight;
    z += texelFetch(_Bones, pixel + ivec2(2, 0), 0) * weight;
}

// Weights are sorted, and most vertices have one bone. A loop that ends at the first 0 really skips the others, also in software,
// where a chain of ifs would work out all four.
void place(out vec3 world, out vec3 normal)
{
    vec4 x = vec4(0.0), y = vec4(0.0), z = vec4(0.0), bones = a_bones, weights = a_weights;
    do
    {
        addBone(bones.x, weights.x, x, y, z);
        bones.xyz = bones.yzw;
        weights = vec4(weights.yzw, 0.0);
    }
    while (weights.x > 0.0);

    vec4 at = vec4(a_position, 1.0);
    world = vec3(dot(x, at), dot(y, at), dot(z, at));
    normal = normalize(vec3(dot(x.xyz, a_normal.xyz), dot(y.xyz, a_normal.xyz), dot(z.xyz, a_normal.xyz)));
}

#elif defined(PRESKINNED)

// Software skinning has done it.
void place(out vec3 world, out vec3 normal)
{
    world = a_position;
    normal = a_normal.xyz;
}

#else

void place(out vec3 world, out vec3 normal)
{
    vec4 at = vec4(a_position, 1.0);
    world = vec3(dot(i_x, at), dot(i_y, at), dot(i_z, at));

    // Right also where the scale differs by axis.
    vec3 a = vec3(i_x.x, i_y.x, i_z.x), b = vec3(i_x.y, i_y.y, i_z.y), c = vec3(i_x.z, i_y.z, i_z.z);
    vec3 cofactor = a_normal.x * cross(b, c) + a_normal.y * cross(c, a) + a_normal.z * cross(a, b);
    normal = normalize(cofactor + vec3(1e-9)) * sign(dot(a, cross(b, c)) + 1e-30);
}

#endif
#endif

#ifdef FRAGMENT
out vec4 o_color;
uniform float _Cutoff;
#endif
