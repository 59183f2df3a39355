#include "engine/particles/ParticleEmitter.h"

namespace Quillory {

namespace {

constexpr float kMinDuration = 0.001f;
/// Maximum number of emission cycles in one step. Any further cycles are skipped.
constexpr int kMaxCyclesPerStep = 64;
constexpr float kFullTurn = 360 * kDegreesToRadians;

}  // namespace

ParticleEmitter::ParticleEmitter(ParticleSystem& system)
    : mSystem(system),
      mRandom(system.mRandom),
      mOwn{&system.GetTransform()},
      mSpace{system.Space()},
      mShapeRotation(Quaternion::Euler(system.shape.rotation)),
      mDuration(std::max(kMinDuration, system.main.duration)) {}

void ParticleEmitter::Advance(float step) {
    // `time` is the position in the current emission cycle. It is negative during the start delay.
    double& time = mSystem.mTime;
    double left = step;
    // If the cycles are very short, a step contains many of them. Those beyond the maximum are skipped.
    for (int cycle = 0; cycle < kMaxCyclesPerStep && left > 0 && mSystem.mEmitting; ++cycle) {
        // Emit particles for the part of the step that belongs to this cycle. The rest is left for the next cycle.
        const double endOfStep = time + left;
        const double from = std::max(time, 0.0), to = std::min(endOfStep, mDuration);
        left = endOfStep - to;
        const bool isStartDelayOver = to > from;
        if (isStartDelayOver && mSystem.emission.enabled) {
            EmitByRate(from, to, left, step);
            EmitBursts(from, to);
        }
        time = to;
        if (to < mDuration) break;

        // The cycle is over. Start the next one, unless the system only emits once.
        time = 0;
        mSystem.mEmitting = mSystem.main.loop;
    }
    // In the next step, `EmitByRate` spreads the particles between this position and the new one.
    mSystem.mLastPosition = mOwn.transform->Position();
}

void ParticleEmitter::EmitByRate(double from, double to, double left, float step) {
    // The rate may be a range. In this case, each step picks a random value from it.
    const float rate = mSystem.emission.rate.Evaluate(static_cast<float>(from / mDuration), mRandom.Value());
    if (!(rate > 0) || !std::isfinite(rate)) return;
    // Keep the fraction of a particle for the next step.
    const double due = mSystem.mEmissionRemainder + (to - from) * rate;
    mSystem.mEmissionRemainder = due - std::floor(due);

    // Spread the particles over the step, and emit each one where the object was at that time. A fast object then
    // leaves an even trail. In a local space, the particles move with the object, so its movement doesn't matter.
    const Vector3 here = mOwn.transform->Position();
    const Vector3 toLastPosition = mSpace.transform ? Vector3() : mSystem.mLastPosition.value_or(here) - here;
    for (int32_t i = CountThatFits(due); i-- > 0;) {
        Particle* particle = Add({});
        if (!particle) continue;
        // Particle 0 is the youngest: since it was due, only the remaining fraction of the next particle has become
        // due. `left` is the time between `to` and the end of the step.
        const double ageAtTo = (mSystem.mEmissionRemainder + i) / rate;
        particle->age = static_cast<float>(left + ageAtTo);
        const float partOfStep = Clamp01(particle->age / step);
        particle->position += particle->velocity * particle->age + toLastPosition * partOfStep;
        const bool isAlive = particle->age < particle->lifetime;
        if (!isAlive) mSystem.mParticles.pop_back();
    }
}

void ParticleEmitter::EmitBursts(double from, double to) {
    for (const ParticleBurst& burst : mSystem.emission.bursts) {
        // Returns how often the burst has happened before the given time.
        const auto cyclesBefore = [&](double time) {
            const double cycles =
                std::max(0.0, std::ceil((time - burst.time) / std::max(kMinDuration, burst.interval)));
            return burst.cycles > 0 ? std::min<double>(cycles, burst.cycles) : cycles;
        };
        Emit((cyclesBefore(to) - cyclesBefore(from)) * burst.count, {});
    }
}

void ParticleEmitter::Emit(double count, const EmitParams& params) {
    for (int32_t i = CountThatFits(count); i > 0; --i) Add(params);
}

int32_t ParticleEmitter::CountThatFits(double wanted) const {
    const int32_t limit = std::clamp(mSystem.main.maxParticles, 0, ParticleSystem::kMaxParticles);
    return std::max(0, std::min(ToInt(wanted), limit - static_cast<int32_t>(mSystem.mParticles.size())));
}

ParticleEmitter::Start ParticleEmitter::PickStart() {
    const ParticleShape& shape = mSystem.shape;
    Start start;
    if (!shape.enabled) return start;
    switch (shape.kind) {
        case ParticleShapeKind::Sphere:
        case ParticleShapeKind::Hemisphere: start = PickInSphere(); break;
        case ParticleShapeKind::Cone:
        case ParticleShapeKind::Circle: start = PickInCone(); break;
        case ParticleShapeKind::Box:
            // All particles move forwards, which is the default direction.
            start.position = {mRandom.Value() - 0.5f, mRandom.Value() - 0.5f, mRandom.Value() - 0.5f};
            break;
        default: break;
    }
    return {shape.position + mShapeRotation * Scale(start.position, shape.scale), mShapeRotation * start.direction};
}

float ParticleEmitter::InnerFraction() const {
    return 1 - Clamp01(mSystem.shape.thickness);
}

ParticleEmitter::Start ParticleEmitter::PickInSphere() {
    const ParticleShape& shape = mSystem.shape;
    Vector3 direction = mRandom.OnUnitSphere();
    if (shape.kind == ParticleShapeKind::Hemisphere) direction.z = std::abs(direction.z);
    // The root spreads the particles evenly over the volume. Without it, most would be near the centre.
    const float inner = InnerFraction();
    const float radiusFraction = std::cbrt(mRandom.Range(inner * inner * inner, 1.0f));
    return {.position = direction * (shape.radius * radiusFraction), .direction = direction};
}

ParticleEmitter::Start ParticleEmitter::PickInCone() {
    const ParticleShape& shape = mSystem.shape;
    const float around = mRandom.Value() * kFullTurn;
    const Vector3 outwards{std::cos(around), std::sin(around), 0};
    // The root spreads the particles evenly over the area. Without it, most would be near the centre.
    const float inner = InnerFraction();
    const float radiusFraction = std::sqrt(mRandom.Range(inner * inner, 1.0f));
    // The angle between the particle's direction and the axis. In a cone, it grows towards the edge.
    const bool isCone = shape.kind == ParticleShapeKind::Cone;
    const float tilt = (isCone ? shape.angle * radiusFraction : 90) * kDegreesToRadians;
    return {.position = outwards * (shape.radius * radiusFraction),
            .direction = outwards * std::sin(tilt) + Vector3::Forward() * std::cos(tilt)};
}

Vector3 ParticleEmitter::VectorToParticles(const Vector3& vector) const {
    const bool isOwnSpace = mOwn.transform == mSpace.transform;
    return isOwnSpace ? vector : mSpace.VectorFromWorld(mOwn.VectorToWorld(vector));
}

Vector3 ParticleEmitter::PositionOf(const EmitParams& params, const Vector3& inShape) const {
    if (params.position) {
        // Positions and velocities in `params` are already in the space of the particles.
        return params.applyShapeToPosition ? *params.position + VectorToParticles(inShape) : *params.position;
    }
    const bool isOwnSpace = mOwn.transform == mSpace.transform;
    return isOwnSpace ? inShape : mSpace.PointFromWorld(mOwn.PointToWorld(inShape));
}

Particle* ParticleEmitter::Add(const EmitParams& params) {
    const ParticleMain& main = mSystem.main;
    const float time = Clamp01(static_cast<float>(mSystem.mTime / mDuration));
    const auto pick = [&](const auto& range) { return range.Evaluate(time, mRandom.Value()); };

    const Start start = PickStart();
    Particle particle;
    particle.position = PositionOf(params, start.position);
    // This picks a random value for each property, even if `params` replaces it. So `params` doesn't change the random
    // values of the other properties.
    particle.velocity = params.velocity.value_or(VectorToParticles(start.direction) * pick(main.startSpeed));
    particle.lifetime = params.startLifetime.value_or(pick(main.startLifetime));
    particle.startSize = params.startSize.value_or(Vector3::One() * pick(main.startSize));
    particle.rotation = params.rotation.value_or(Vector3{0, 0, pick(main.startRotation)});
    particle.angularVelocity = params.angularVelocity.value_or(Vector3{0, 0, pick(main.startSpin)});
    particle.axisOfRotation = params.axisOfRotation.value_or(Vector3());
    particle.startColor = params.startColor.value_or(pick(main.startColor));
    particle.randomSeed = params.randomSeed.value_or(static_cast<uint32_t>(mRandom.Next()));
    // Settings that apply during the particle's life, such as its colour, may be ranges, too. This picks its value.
    particle.blend = mRandom.Value();
    if (!(particle.lifetime > 0) || !particle.position.Finite() || !particle.velocity.Finite()) return nullptr;
    return &mSystem.mParticles.emplace_back(particle);
}

}  // namespace Quillory
