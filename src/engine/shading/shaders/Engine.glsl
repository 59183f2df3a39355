// Stands ahead of every stage of every shader.
precision highp float;
precision highp int;
precision highp sampler2D;
precision highp sampler2DShadow;
precision highp image2D;

#ifndef COMPUTE
// Laid out like PassValues in C++. Its colours are in linear light.
layout(std140, binding = 0) uniform PassValues {
    mat4 _ViewProjection;
    mat4 _View;
    mat4 _Projection;
    mat4 _WorldToShadow;
    vec4 _CameraPosition;
    vec4 _TargetSize;    // width, height and one over each
    vec4 _Time;          // the game's seconds, unscaled seconds
    vec4 _SunDirection;  // towards the sun
    vec4 _SunColor;
    vec4 _Shadow;        // strength, a texel in metres, a texel in the map, the depth of a metre
    vec4 _AmbientSky;
    vec4 _AmbientGround;
    vec4 _FogColor;
    vec4 _FogRange;      // start, density, 1 while the scene has a fog of its own
    vec4 _LampPlace[4];  // w: one over the range squared
    vec4 _LampColor[4];
    vec4 _LampCone[4];   // direction; w: the cosine of half the angle, -2 for no cone
};
uniform mat4 _ObjectToWorld;
uniform vec4 _Tint;
#endif

#ifdef VERTEX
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

// From the mesh to the world, through the bones where there are any: vec4(aPosition, 1.) * ToWorld().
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

// Right also under an uneven or mirroring scale.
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
