#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

/// Plays a sound from the music table at an actor's position. Set `other` if another player makes the sound: in that
/// case, some sounds have a different clip or volume. Returns a tag that identifies the sound in `AudioManager`, or 0
/// on failure.
uint32_t PlayActorSound(int32_t musicId, const Vector3& position, bool other);

}  // namespace Quillory
