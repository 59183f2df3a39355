#include "render/effects/BatchedParticleEmitter.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/scene/ComponentClass.h"
#include "render/effects/BatchedParticleSystem.h"
#include "render/effects/EffectRandom.h"
#include "render/effects/GlobalParticlePoolManager.h"

namespace Quillory {

void EmitterStartValues::SetStartRotation(const MinMaxCurve& rotation) {
    _rotation.enabled = rotation.Evaluate(1) != 0;
    if (_rotation.enabled) _rotation.value = rotation;
}

void EmitterStartValues::SetEnableStartRotation3D(bool enable) {
    _enableStartRotation3D = enable;
    if (enable) _rotation.enabled = false;
    else _startRotationX.enabled = _startRotationY.enabled = _startRotationZ.enabled = false;
}

void EmitterStartValues::SetEnableStartSize3D(bool enable) {
    _enableStartSize3D = enable;
    if (!enable) _startSizeX.enabled = _startSizeY.enabled = _startSizeZ.enabled = false;
}

void BatchedParticleEmitter::Awake() {
    for (MinMaxCurveOverride* axis : {&_startRotationX, &_startRotationY, &_startRotationZ}) {
        const MinMaxCurve& angle = axis->value;
        const bool constant =
            angle.mode == MinMaxCurve::Mode::Constant || angle.mode == MinMaxCurve::Mode::TwoConstants;
        if (constant && angle.constantMin == 0 && angle.constantMax == 0) axis->enabled = false;
    }
}

void BatchedParticleEmitter::Reset() {
    EmissionTimer = ElapsedTime = EmitDistanceCounter = 0;
    CurrentBurstCycle.assign(std::min({size_t(std::max(BurstConfigSize, 0)), BurstStartTime.size(),
                                       BurstInterval.size(), BurstCount.size(), BurstCycles.size()}),
                             0);
    _lastPos = GetTransform().Position();
}

void BatchedParticleEmitter::StartEmit() {
    // The particle system is shared. It may have been released since the last start.
    const bool hasSystem = _ps && _ps->IsInService();
    auto* pool = GlobalParticlePoolManager::Instance();
    if (pool && !hasSystem) _ps = pool->GetPSTemplate(_parentSystemName);
    if (!_ps) return;

    const bool hasDelay = StartDelayTime() > 0;
    if (!hasDelay) return _ps->AddEmitter(*this);
    // Coroutines only run on active objects.
    if (!Object().ActiveInHierarchy()) return;
    // The first delay is kept for all later starts, even if `_startDelay` changes.
    if (!_waitTimer) _waitTimer = StartDelayTime();
    StartCoroutine(JoinAfter(*_waitTimer));
}

Routine BatchedParticleEmitter::JoinAfter(float seconds) {
    co_await Seconds{seconds};
    if (_ps) _ps->AddEmitter(*this);
}

void BatchedParticleEmitter::OnPause() {
    IsActive = false;
    StopAllCoroutines();
    if (_ps) _ps->RemoveEmitter(this);
}

void BatchedParticleEmitter::InternalUpdate() {
    if (ElapsedTime >= _duration) {
        if (_loop) Reset();
        else OnPause();
    }
}

float BatchedParticleEmitter::GetDeltaDistanceFromLastUpdate() {
    const Vector3 last = _lastPos;
    _lastPos = GetTransform().Position();
    const bool isLastKnown = last != Vector3();
    return isLastKnown ? (_lastPos - last).Length() : 0;
}

float BatchedParticleEmitter::GetMinMaxCurveValue(const MinMaxCurve& curve) {
    if (curve.mode == MinMaxCurve::Mode::Constant) return curve.constantMax;
    const float time = EffectRandom().Value();
    return curve.Evaluate(time, EffectRandom().Value());
}

Color32 BatchedParticleEmitter::GetMinMaxGradientValue(const MinMaxGradient& gradient) {
    const float time = EffectRandom().Value();
    return Color32::Of(gradient.Evaluate(time, EffectRandom().Value()));
}

Vector3 BatchedParticleEmitter::ConvertWorldPointToSimulationSpace(const Vector3& point, const ParticleSystem& target,
                                                                   const Transform& custom) {
    if (target.main.space == SimulationSpace::World) return point;
    return (target.main.space == SimulationSpace::Local ? target.GetTransform() : custom).InverseTransformPoint(point);
}

void BatchedParticleEmitter::PrepareTarget(ParticleSystem& target) {
    const Transform& transform = GetTransform();
    if (ParticleShape& shape = target.shape; shape.enabled && StaticEmitMode) {
        if (!mShapeToRestore) mShapeToRestore = ShapeTransform{shape.position, shape.rotation, shape.scale};
        shape.position = transform.Position();
        shape.rotation = transform.EulerAngles();
        shape.scale = transform.LossyScale();
    }
    if (_useTransformRotationAsTargetSystemRotation) target.GetTransform().SetRotation(transform.Rotation());
    if (_useTransformScaleAsTargetSystemScale) target.GetTransform().SetLocalScale(transform.LossyScale());
}

EmitParams BatchedParticleEmitter::GetEmitParams(ParticleSystem& target) {
    PrepareTarget(target);
    const Transform& transform = GetTransform();
    if (_startSpeed.enabled) EmitSpeed = GetMinMaxCurveValue(_startSpeed.value);
    if (_startLifetime.enabled) StartLifeTime = GetMinMaxCurveValue(_startLifetime.value);

    EmitParams params{.startLifetime = StartLifeTime,
                      .startSize = SampleSize(),
                      .rotation = SampleRotation(),
                      // Identifies the emitter of a particle later.
                      .randomSeed = UniqueID(),
                      .applyShapeToPosition = _applyEmitterShape};
    // With `StaticEmitMode`, the shape was moved to the emitter instead, and determines position and velocity.
    if (_useTransformAsEmitterPosition && !StaticEmitMode)
        params.position = ConvertWorldPointToSimulationSpace(transform.Position(), target, transform);
    if (_useTransformForwardAsEmitterVelocity && !StaticEmitMode) params.velocity = transform.Forward() * EmitSpeed;
    if (_angularVelocity.enabled) params.angularVelocity = Vector3{0, 0, _angularVelocity.value};
    if (_angularVelocity3D.enabled) params.angularVelocity = _angularVelocity3D.value;
    if (_axisOfRotation.enabled) params.axisOfRotation = _axisOfRotation.value;
    if (_startColor.enabled) params.startColor = GetMinMaxGradientValue(_startColor.value).ToColor();
    return params;
}

Vector3 BatchedParticleEmitter::SampleRotation() const {
    const auto about = [](const MinMaxCurveOverride& angle, const Vector3& axis) {
        return angle.enabled ? Quaternion::AngleAxis(GetMinMaxCurveValue(angle.value) * kRadiansToDegrees, axis)
                             : Quaternion();
    };
    const Quaternion base = _useTransformRotationAsEmitter3DRotation ? GetTransform().Rotation() : Quaternion();
    const Quaternion roll = about(_rotation.enabled ? _rotation : _startRotationZ, Vector3::Forward());
    if (_isBillboard) return {0, 0, (base * roll).EulerAngles().z};
    const Quaternion pitch = about(_startRotationX, Vector3::Right());
    return (base * pitch * about(_startRotationY, Vector3::Up()) * roll).EulerAngles();
}

Vector3 BatchedParticleEmitter::SampleSize() const {
    Vector3 size;
    if (_enableStartSize3D)
        size = {GetMinMaxCurveValue(_startSizeX.value), GetMinMaxCurveValue(_startSizeY.value),
                GetMinMaxCurveValue(_startSizeZ.value)};
    else if (_startSize.enabled) size = Vector3::One() * GetMinMaxCurveValue(_startSize.value);
    return _useTransformScaleAsTargetSystemScale ? size : Scale(size, GetTransform().LossyScale());
}

void BatchedParticleEmitter::PostEmitCall(ParticleSystem& target) {
    if (const auto saved = std::exchange(mShapeToRestore, std::nullopt)) {
        target.shape.position = saved->position;
        target.shape.rotation = saved->rotation;
        target.shape.scale = saved->scale;
    }
    target.GetTransform().SetRotation({});
}

REGISTER_COMPONENT(BatchedParticleEmitter)

}  // namespace Quillory
