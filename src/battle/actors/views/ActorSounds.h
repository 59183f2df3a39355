#pragma once

#include <cstdint>

#include "engine/math/Vector.h"

namespace Quillory {

/// Plays a row of the music table where an actor stands; `other` asks for the form in which one hears others. Gives the
/// sound's tag, or 0.
uint32_t PlayActorSound(int32_t musicId, const Vector3& position, bool other);

}  // namespace Quillory
