#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

/// Plays a sound from the music table at an actor's position. If `other` is true, plays the variant for other players'
/// sounds. Returns the sound's tag, or 0 on failure.
uint32_t PlayActorSound(int32_t musicId, const Vector3& position, bool other);

}  // namespace Quillory
