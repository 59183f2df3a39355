#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/MinMax.h"
#include "engine/particles/Particle.h"

namespace Quillory {

class BatchedParticleSystem;
class ParticleSystem;

/// A start value for particles. If enabled, it replaces the value from the particle system, which other emitters use as
/// well.
template <class T>
struct EmitOverride {
    bool enabled = false;
    T value{};

    FIELDS(EmitOverride, enabled, value)

    void Set(T given) { *this = {true, std::move(given)}; }
};
using UIntOverride = EmitOverride<uint32_t>;
using FloatOverride = EmitOverride<float>;
using Vector3Override = EmitOverride<Vector3>;
using MinMaxCurveOverride = EmitOverride<MinMaxCurve>;
using MinMaxGradientOverride = EmitOverride<MinMaxGradient>;

/// Start values for the particles of an emitter. Rotations are in radians, angular velocities in degrees per second.
struct EmitterStartValues {
    bool _useTransformAsEmitterPosition = true;
    /// Whether particles start at random positions within the particle system's shape, such as a sphere around the
    /// emitter. If false, they start at the emitter's position.
    bool _applyEmitterShape = true;
    /// If true, the shape of the particle system is moved to the emitter before particles are emitted. If false, each
    /// particle gets its position and velocity from the emitter.
    bool StaticEmitMode = false;
    bool _isBillboard = false;
    FloatOverride _angularVelocity;
    Vector3Override _angularVelocity3D, _axisOfRotation;
    /// Unused: particles are seeded with the emitter's ID.
    UIntOverride _randomSeed;
    MinMaxCurveOverride _rotation;
    bool _enableStartRotation3D = false;
    MinMaxCurveOverride _startRotationX, _startRotationY, _startRotationZ;
    MinMaxGradientOverride _startColor;
    /// Particle size. If neither this nor the per-axis size is enabled, particles have size 0.
    MinMaxCurveOverride _startSize;
    bool _enableStartSize3D = false;
    MinMaxCurveOverride _startSizeX, _startSizeY, _startSizeZ;
    MinMaxCurveOverride _startLifetime, _startSpeed;
    bool _useTransformRotationAsEmitter3DRotation = false;
    bool _useTransformForwardAsEmitterVelocity = false;
    bool _useTransformRotationAsTargetSystemRotation = false;
    bool _useTransformScaleAsTargetSystemScale = false;

    FIELDS(EmitterStartValues, _useTransformAsEmitterPosition, _applyEmitterShape, StaticEmitMode, _isBillboard,
           _angularVelocity, _angularVelocity3D, _axisOfRotation, _randomSeed, _rotation, _enableStartRotation3D,
           _startRotationX, _startRotationY, _startRotationZ, _startColor, _startSize, _enableStartSize3D, _startSizeX,
           _startSizeY, _startSizeZ, _startLifetime, _startSpeed, _useTransformRotationAsEmitter3DRotation,
           _useTransformForwardAsEmitterVelocity, _useTransformRotationAsTargetSystemRotation,
           _useTransformScaleAsTargetSystemScale)

    MinMaxCurve StartRotation() const { return _rotation.enabled ? _rotation.value : MinMaxCurve(); }
    /// Overrides the start rotation; 0 disables the override.
    void SetStartRotation(const MinMaxCurve& rotation);
    /// Sets whether particles use a start rotation for each axis, or a single angle. Disables the overrides of the
    /// unused option.
    void SetEnableStartRotation3D(bool enable);
    /// Sets whether particles use a start size for each axis, or a single size. If `enable` is false, disables the
    /// overrides for the axes.
    void SetEnableStartSize3D(bool enable);
};

/// Defines when and how an effect emits particles. A shared `BatchedParticleSystem` does the emitting.
class BatchedParticleEmitter final : public Component, public EmitterStartValues {
public:
    /// Asset path of the `BatchedParticleSystem` that emits the particles. Many emitters share it.
    std::string _parentSystemName;
    /// Duration of one cycle in seconds. If 0, a cycle lasts a single update.
    float _duration = 0;
    bool _loop = false;
    FloatOverride _startDelay;
    /// `RateOverDistance` is the number of particles per metre of movement, `EmissionRate` the number per second.
    MinMaxCurve RateOverDistance, EmissionRate;
    /// Whether all particles of a burst have the same start values.
    bool _burstEmitMode = false;
    /// Number of bursts to use from the four lists below.
    int32_t BurstConfigSize = 0;
    std::vector<float> BurstStartTime, BurstInterval;
    std::vector<int32_t> BurstCount, BurstCycles;

    FIELDS_AND_BASE(BatchedParticleEmitter, EmitterStartValues, _parentSystemName, _duration, _loop, _startDelay,
                    RateOverDistance, EmissionRate, _burstEmitMode, BurstConfigSize, BurstStartTime, BurstInterval,
                    BurstCount, BurstCycles)

    /// Whether the quality level allows the emitter to emit.
    bool IsEnabled = true;
    bool IsActive = false;
    float ElapsedTime = 0;
    /// Number of particles that are due, but haven't been emitted yet: `EmissionTimer` counts those for `EmissionRate`,
    /// and `EmitDistanceCounter` those for `RateOverDistance`.
    float EmissionTimer = 0, EmitDistanceCounter = 0;
    /// Number of completed cycles of each burst. `Reset` creates an entry for each valid burst.
    std::vector<int32_t> CurrentBurstCycle;
    /// Speed and lifetime of a particle, unless an override replaces them.
    float EmitSpeed = 0, StartLifeTime = 0;

    /// Identifies the emitter. Also the random seed of all its particles.
    uint32_t UniqueID() const { return static_cast<uint32_t>(std::abs(InstanceId())); }
    float StartDelayTime() const { return _startDelay.enabled ? _startDelay.value : 0; }

    /// Starts a new cycle: resets the elapsed time, the bursts, and the numbers of particles that are due.
    void Reset();
    /// Adds the emitter to its `BatchedParticleSystem`, after the start delay if there is one.
    void StartEmit();
    void OnPause();
    /// Once the duration is over, restarts the emitter if it loops; otherwise stops it.
    void InternalUpdate();

    /// Returns the start values of one particle. May rotate and scale the target, and move its shape; call
    /// `PostEmitCall` to restore the rotation and the shape.
    EmitParams GetEmitParams(ParticleSystem& target);
    void PostEmitCall(ParticleSystem& target);

    float GetEmissionRate() const { return GetMinMaxCurveValue(EmissionRate); }
    float GetRateOverDistance() const { return GetMinMaxCurveValue(RateOverDistance); }
    /// Returns how far the emitter has moved since the last call.
    float GetDeltaDistanceFromLastUpdate();

    /// Returns the curve's value at a random time. If the curve has two limits, also picks a random value between them.
    static float GetMinMaxCurveValue(const MinMaxCurve& curve);
    static Color32 GetMinMaxGradientValue(const MinMaxGradient& gradient);
    static Vector3 ConvertWorldPointToSimulationSpace(const Vector3& point, const ParticleSystem& target,
                                                      const Transform& custom);

protected:
    void Awake() override;

private:
    struct ShapeTransform {
        Vector3 position, rotation, scale;
    };

    /// Adds the emitter to its `BatchedParticleSystem` after a delay.
    Routine JoinAfter(float seconds);
    /// Moves, rotates and scales the target as the start values demand.
    void PrepareTarget(ParticleSystem& target);
    Vector3 SampleRotation() const;
    Vector3 SampleSize() const;

    Ref<BatchedParticleSystem> _ps;
    /// Start delay in seconds. Chosen when the emitter first starts with a delay; later starts use the same value.
    std::optional<float> _waitTimer;
    std::optional<ShapeTransform> mShapeToRestore;
    /// Emitter position at the last update; zero if unknown.
    Vector3 _lastPos;
};

}  // namespace Quillory
