#include <benchmark/benchmark.h>

#include "Timing.h"
#include "engine/base/Runtime.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/FrameLoop.h"

namespace Quillory {

namespace {

constexpr int kLiveParticles = 10'000;
constexpr float kParticleLife = 2;
constexpr float kParticleFrame = 1.0f / 60;

/// A hand-written fountain of particles. Stores only the values that it needs, and replaces a dead particle with the
/// last one in the list.
class BareFountain {
public:
    void Step() {
        for (size_t i = 0; i < mDrops.size();) {
            Drop& drop = mDrops[i];
            drop.age += kParticleFrame;
            if (drop.age >= drop.life) {
                drop = mDrops.back();
                mDrops.pop_back();
                continue;
            }
            drop.velocity.y -= 9.81f * kParticleFrame;
            drop.position += drop.velocity * kParticleFrame;
            drop.angle += drop.spin * kParticleFrame;
            ++i;
        }

        // Emit the particles that are due. They fly in random directions within a cone.
        for (mDue += kLiveParticles / kParticleLife * kParticleFrame; mDue >= 1; --mDue) {
            const float around = mRandom.Value() * 6.2832f, tilt = std::sqrt(mRandom.Value()) * 0.44f;
            const Vector3 direction{std::cos(around) * std::sin(tilt), std::sin(around) * std::sin(tilt),
                                    std::cos(tilt)};
            const Vector3 velocity = direction * mRandom.Range(3.0f, 6.0f);
            mDrops.push_back({.velocity = velocity, .life = mRandom.Range(1.5f, 2.5f), .spin = 90, .size = 1});
        }
    }
    size_t Count() const { return mDrops.size(); }

private:
    struct Drop {
        Vector3 position, velocity;
        float age = 0, life = 0, angle = 0, spin = 0, size = 0;
        Color color;
    };

    std::vector<Drop> mDrops;
    RandomSequence mRandom;
    /// Number of particles that are due, including fractions.
    float mDue = 0;
};

/// Measures how long a frame with 10,000 particles takes in our `ParticleSystem`, relative to `BareFountain`.
void Particles(benchmark::State& state) {
    auto& system = SceneObject::Create("fountain").AddComponent<ParticleSystem>();
    system.main = {.loop = true,
                   .startLifetime = {1.5f, 2.5f},
                   .startSpeed = {3, 6},
                   .startSpin = 90,
                   .gravity = 1,
                   .maxParticles = 2 * kLiveParticles,
                   .space = SimulationSpace::World};
    system.emission.rate = kLiveParticles / kParticleLife;
    system.shape.kind = ParticleShapeKind::Cone;
    const auto runOurFrames = [] {
        for (int frame = 0; frame < 200; ++frame) FrameLoop::RunFrame(kParticleFrame);
    };

    BareFountain bare;
    const auto runBareFrames = [&] {
        for (int frame = 0; frame < 200; ++frame) bare.Step();
    };

    for (auto _ : state) {
        const double ourTime = SecondsOf(runOurFrames, 5);
        const double bareTime = SecondsOf(runBareFrames, 5);
        state.counters["ratio_to_bare"] = ourTime / bareTime;
    }
    state.counters["ours"] = static_cast<double>(system.ParticleCount());
    state.counters["bare"] = static_cast<double>(bare.Count());
    FrameLoop::Shutdown();
    Runtime::Reset();
}

}  // namespace

BENCHMARK(Particles)->Iterations(2)->Unit(benchmark::kMillisecond);

}  // namespace Quillory
