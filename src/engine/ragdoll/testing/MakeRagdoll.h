#pragma once

#include "engine/ragdoll/Ragdoll.h"

namespace Quillory {

/// Creates a standing figure of 11 capsules, 1.7 m high, with its feet at the origin of a new object. That object has
/// three children: "Target" with the bones ("Hips/Chest/Head", "Hips/Chest/ArmL/HandL", "Hips/LegL/FootL"), "Rig" with
/// the ragdoll and its bodies, and "Behaviours" with a `PuppetBehaviour`.
Ragdoll& MakeRagdoll();

}  // namespace Quillory
