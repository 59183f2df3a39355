#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

/// Plays a sound, which is a row of the music table, at an actor's position. `other` selects the variant for sounds of
/// other players. Returns the sound's tag, or 0.
uint32_t PlayActorSound(int32_t musicId, const Vector3& position, bool other);

}  // namespace Quillory
