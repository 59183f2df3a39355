#pragma once

#include "engine/base/Runtime.h"
#include "engine/math/Random.h"

namespace Quillory {

/// Returns the random numbers for visual effects. They are separate from those of the game, so that the quality level
/// can't influence gameplay.
inline RandomSequence& EffectRandom() {
    struct Numbers {
        RandomSequence sequence;
    };
    return Runtime::State<Numbers>().sequence;
}

}  // namespace Quillory
