#pragma once

#include "engine/particles/ParticleSpace.h"
#include "engine/particles/ParticleSystem.h"

namespace Quillory {

/// Brings particles into a system; made for one step or one call.
class ParticleEmitter {
public:
    explicit ParticleEmitter(ParticleSystem& system);

    /// Moves the system's clock on and emits what its rate and its bursts ask for meanwhile.
    void Advance(float step);
    void Emit(double count, const EmitParams& params);

private:
    /// Place and direction in the coordinates of the system's object.
    struct Start {
        Vector3 place;
        Vector3 direction = Vector3::Forward();
    };

    /// A stretch of one run; `left` seconds of the step come after it.
    void EmitByRate(double from, double to, double left, float step);
    void EmitBursts(double from, double to);
    int32_t Room(double wanted) const;
    Start PickStart();
    /// None when it has no life to live.
    Particle* Add(const EmitParams& params);

    ParticleSystem& mSystem;
    RandomSequence& mRandom;
    const ParticleSpace mOwn, mSpace;
    const Quaternion mShapeTurn;
    const double mDuration;
};

}  // namespace Quillory
