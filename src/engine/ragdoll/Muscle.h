#pragma once

#include "engine/physics/Rigidbody.h"

namespace Quillory {

/// Connects a physics body of a ragdoll with a bone of the animated character. The body is pulled towards its animated
/// pose, and the bone then follows the body.
struct Muscle {
    /// The physics body. Its colliders must be on the same object. The joint to the parent muscle is at the position of
    /// this object.
    Ref<Rigidbody> body;
    /// The bone of the animated character.
    Ref<Transform> target;
    /// Index of the parent muscle, which must come earlier in the list; -1 for the first muscle.
    int parent = -1;
    /// How far the joint can bend from its middle position, in degrees.
    float swing = 45;
    /// How far the joint can twist about the bone from its middle position, in degrees.
    float twist = 20;
    /// Centre of the joint's range as pitch, yaw and roll, relative to the initial pose. Useful for joints that bend to
    /// one side only, such as a knee.
    Vector3 middle;

    FIELDS(Muscle, body, target, parent, swing, twist, middle)

    // Multipliers for this bone, applied to the weights of the whole ragdoll. Clamped to the range from 0 to 1.
    float pinWeightMlp = 1;
    float muscleWeightMlp = 1;
    float mappingWeightMlp = 1;
    float maxForceMlp = 1;
    float muscleDamperMlp = 1;

    /// Velocities of the visible bone, calculated from the last two frames.
    Vector3 mappedVelocity, mappedAngularVelocity;
};

}  // namespace Quillory
