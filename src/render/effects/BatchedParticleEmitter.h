#pragma once

#include "engine/content/FieldList.h"
#include "engine/math/MinMax.h"
#include "engine/particles/Particle.h"

namespace Quillory {

class BatchedParticleSystem;
class ParticleSystem;

/// A start value that stands in for that of the shared system while it is enabled.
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

/// What the particles of an emitter start with. Rotations are in radians, angular velocities in degrees a second.
struct EmitterStartValues {
    bool _useTransformAsEmitterPosition = true;
    /// The shape of the shared system spreads the particles around their emitter.
    bool _applyEmitterShape = true;
    /// Moves the shape of the shared system to the emitter, in place of giving a position and a velocity.
    bool StaticEmitMode = false;
    bool _isBillboard = false;
    FloatOverride _angularVelocity;
    Vector3Override _angularVelocity3D, _axisOfRotation;
    /// Never read: the seed of the particles is the emitter's id.
    UIntOverride _randomSeed;
    MinMaxCurveOverride _rotation;
    bool _enableStartRotation3D = false;
    MinMaxCurveOverride _startRotationX, _startRotationY, _startRotationZ;
    MinMaxGradientOverride _startColor;
    /// The size of a particle. With neither this nor the size by axis, particles have none.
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
    /// Each of these three setters switches off the overrides that it leaves without a use.
    void SetStartRotation(const MinMaxCurve& rotation);
    void SetEnableStartRotation3D(bool enable);
    void SetEnableStartSize3D(bool enable);
};

/// Says how many particles an effect emits, when and how; a `BatchedParticleSystem` emits them for all of its kind.
class BatchedParticleEmitter final : public Component, public EmitterStartValues {
public:
    /// The asset path of the shared system.
    std::string _parentSystemName;
    /// The length of one run in seconds; 0 is one update.
    float _duration = 0;
    bool _loop = false;
    FloatOverride _startDelay;
    /// Particles for each metre of the emitter's way, and for each second.
    MinMaxCurve RateOverDistance, EmissionRate;
    /// The particles of a burst are all alike.
    bool _burstEmitMode = false;
    /// How many entries of the four lists of bursts count.
    int32_t BurstConfigSize = 0;
    std::vector<float> BurstStartTime, BurstInterval;
    std::vector<int32_t> BurstCount, BurstCycles;

    FIELDS_AND_BASE(BatchedParticleEmitter, EmitterStartValues, _parentSystemName, _duration, _loop, _startDelay,
                    RateOverDistance, EmissionRate, _burstEmitMode, BurstConfigSize, BurstStartTime, BurstInterval,
                    BurstCount, BurstCycles)

    /// Whether the quality level lets the emitter emit.
    bool IsEnabled = true;
    bool IsActive = false;
    float ElapsedTime = 0;
    /// Particles that the emitter still owes, by time and by distance.
    float EmissionTimer = 0, EmitDistanceCounter = 0;
    /// The cycles that each burst has had; one entry for each burst that is complete in all lists, from `Reset` on.
    std::vector<int32_t> CurrentBurstCycle;
    /// The speed and the life of a particle where no override replaces them.
    float EmitSpeed = 0, StartLifeTime = 0;

    /// The seed of all its particles.
    uint32_t UniqueID() const { return static_cast<uint32_t>(std::abs(InstanceId())); }
    float StartDelayTime() const { return _startDelay.enabled ? _startDelay.value : 0; }

    void Reset();
    /// Joins the shared system, after the delay if it has one.
    void StartEmit();
    void OnPause();
    /// At the end of its duration the emitter begins again if it loops, or ends.
    void InternalUpdate();

    /// The start values of one particle. It may turn the target and move its shape, until `PostEmitCall`.
    EmitParams GetEmitParams(ParticleSystem& target);
    void PostEmitCall(ParticleSystem& target);

    float GetEmissionRate() const { return GetMinMaxCurveValue(EmissionRate); }
    float GetRateOverDistance() const { return GetMinMaxCurveValue(RateOverDistance); }
    float GetDeltaDistanceFromLastUpdate();

    /// The curve's value at a random time, anywhere between its limits.
    static float GetMinMaxCurveValue(const MinMaxCurve& curve);
    static Color32 GetMinMaxGradientValue(const MinMaxGradient& gradient);
    static Vector3 ConvertWorldPointToSimulationSpace(const Vector3& point, const ParticleSystem& target,
                                                      const Transform& custom);

protected:
    void Awake() override;

private:
    struct ShapePlace {
        Vector3 position, rotation, scale;
    };

    Routine JoinAfter(float seconds);
    void PrepareTarget(ParticleSystem& target);
    Vector3 SampleRotation() const;
    Vector3 SampleSize() const;

    Ref<BatchedParticleSystem> _ps;
    /// Seconds: the delay of the first delayed start serves all later ones.
    std::optional<float> _waitTimer;
    std::optional<ShapePlace> mShapeToRestore;
    /// The emitter's place at the last update; zero while it is not known.
    Vector3 _lastPos;
};

}  // namespace Quillory
