// Inserted before the code of every stage of every shader.
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
precision highp image2D;

#ifndef COMPUTE
// Must have the same layout as `PassValues` in C++. Colours are linear.
layout(std140, binding = 0) uniform PassValues {
    mat4 _ViewProjection;
    mat4 _View;
    mat4 _Projection;
    mat4 _WorldToShadow;
    vec4 _CameraPosition;
    vec4 _TargetSize;    // width, height, 1 / width, 1 / height
    vec4 _Time;          // scaled seconds, unscaled seconds
    vec4 _SunDirection;  // towards the sun
    vec4 _SunColor;
    vec4 _Shadow;        // strength, texel size in metres, texel size in the map, depth of one metre
    vec4 _AmbientSky;
    vec4 _AmbientGround;
    vec4 _FogColor;
    vec4 _FogRange;      // start, density, 1 if the scene has its own fog
    vec4 _LampPlace[4];  // w: 1 / (range * range)
    vec4 _LampColor[4];
    vec4 _LampCone[4];   // direction; w: cosine of half the angle, -2 for a lamp without a cone
};
uniform mat4 _ObjectToWorld;
uniform vec4 _Tint;
#endif

#ifdef VERTEX
// Some shaders draw the same surface in several passes. Its depth must then be exactly the same in each of them.
invariant gl_Position;

layout(location = 0) in vec3 aPosition;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec4 aTangent;
layout(location = 3) in vec4 aColor;
layout(location = 4) in vec4 aUv;
layout(location = 5) in vec4 aUv1;
layout(location = 6) in vec4 aUv2;
layout(location = 7) in vec4 aUv3;

#if BONES > 0
layout(location = 8) in vec4 aBones;
layout(location = 9) in vec4 aWeights;
#endif
#if BONES > 0 || defined(COPIES)
layout(std140, binding = 1) uniform Bones { vec4 _BoneRows[768]; };

mat3x4 Bone(float index) {
    int row = int(index) * 3;
    return mat3x4(_BoneRows[row], _BoneRows[row + 1], _BoneRows[row + 2]);
}
#endif
#ifdef COPIES
#define _ObjectToWorld transpose(mat4(Bone(float(gl_InstanceID))))
#endif

// Returns the matrix from mesh space to world space, including any bones. Usage: vec4(aPosition, 1.) * ToWorld().
mat3x4 ToWorld() {
#if BONES == 0
    return mat3x4(transpose(_ObjectToWorld));
#elif BONES == 1
    return Bone(aBones.x);
#elif BONES == 2
    return (Bone(aBones.x) * aWeights.x + Bone(aBones.y) * aWeights.y) / (aWeights.x + aWeights.y);
#else
    return Bone(aBones.x) * aWeights.x + Bone(aBones.y) * aWeights.y + Bone(aBones.z) * aWeights.z +
           Bone(aBones.w) * aWeights.w;
#endif
}

// Transforms a normal to world space, even if the scale is mirrored or non-uniform.
vec3 NormalToWorld(vec3 normal, mat3x4 toWorld) {
    vec3 x = toWorld[0].xyz, y = toWorld[1].xyz, z = toWorld[2].xyz;
    vec3 turned = normal * mat3(cross(y, z), cross(z, x), cross(x, y)) * sign(dot(x, cross(y, z)));
    return turned * inversesqrt(max(dot(turned, turned), 1e-30));
}

vec3 WorldPosition() { return vec4(aPosition, 1.) * ToWorld(); }
vec4 ClipPosition() { return _ViewProjection * vec4(WorldPosition(), 1.); }
#endif

#ifdef FRAGMENT
layout(location = 0) out vec4 oColor;
#endif
