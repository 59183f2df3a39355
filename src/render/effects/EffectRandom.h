#pragma once

#include "engine/base/Runtime.h"
#include "engine/math/Random.h"

namespace Quillory {

/// Returns the random number generator for visual effects. It is separate from the game's, so that the quality level
/// can't influence gameplay.
inline RandomSequence& EffectRandom() {
    struct Numbers {
        RandomSequence sequence;
    };
    return Runtime::State<Numbers>().sequence;
}

}  // namespace Quillory
