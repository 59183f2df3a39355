#pragma once

#include "engine/physics/Rigidbody.h"

namespace Quillory {

/// One bone of a ragdoll: the body that the physics moves, and the animated bone that it follows and poses.
struct Muscle {
    /// With its colliders on the same object. It hangs on its parent at that object's place.
    Ref<Rigidbody> body;
    Ref<Transform> target;
    /// The number of an earlier muscle; -1 for the first alone.
    int parent = -1;
    /// How far the joint bends and turns about the bone from its middle, in degrees.
    float swing = 45;
    float twist = 20;
    /// Pitch, yaw and roll from the pose of the template to that middle: a knee bends to one side only.
    Vector3 middle;

    FIELDS(Muscle, body, target, parent, swing, twist, middle)

    // Each multiplies the ragdoll's value for this bone, and counts from 0 to 1.
    float pinWeightMlp = 1;
    float muscleWeightMlp = 1;
    float mappingWeightMlp = 1;
    float maxForceMlp = 1;
    float muscleDamperMlp = 1;

    /// Of the bone as it was shown in the last frames.
    Vector3 mappedVelocity, mappedAngularVelocity;
};

}  // namespace Quillory
