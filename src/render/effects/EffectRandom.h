#pragma once

#include "engine/base/Runtime.h"
#include "engine/math/Random.h"

namespace Quillory {

/// The random numbers of what is only shown. They are not the game's: the quality level must not change what happens.
inline RandomSequence& EffectRandom() {
    struct Numbers {
        RandomSequence sequence;
    };
    return Runtime::State<Numbers>().sequence;
}

}  // namespace Quillory
