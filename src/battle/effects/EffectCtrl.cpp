#include "battle/effects/EffectCtrl.h"

#include "assets/pools/AssetPoolManager.h"
#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "battle/SceneHelpers.h"
#include "battle/effects/EffectLevelManager.h"
#include "battle/pve/skills/PVE2ParticleBulletTrigger.h"
#include "core/profiling/ProfilerFactory.h"
#include "engine/base/Debug.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"
#include "render/effects/BatchedParticleEmitter.h"
#include "render/effects/EffectRandom.h"
#include "render/effects/MotionCurve.h"
#include "render/effects/TimelineOperation.h"
#include "render/paint/SplatManager.h"
#include "render/paint/SplatParticlePainter.h"

namespace Quillory {

namespace {

/// All effects that fly along a curve share this profiler. Other effects are measured separately, by the names of their
/// objects.
constexpr const char* kCurveProfiler = "FrameUpdate:EffectCtrl_Curve";

template <class T, class Call>
void ForEachValid(const std::vector<Ref<T>>& parts, Call&& call) {
    for (const Ref<T>& part : parts) {
        if (part) call(*part);
    }
}

void StopAndClear(ParticleSystem& system) {
    system.Clear();
    system.Stop();
}

void SetEmitting(const std::vector<Ref<TrailRenderer>>& trails, bool emitting) {
    ForEachValid(trails, [&](TrailRenderer& trail) {
        trail.Clear();
        trail.emitting = emitting;
    });
}

void UseSameRandomSeed(const std::vector<Ref<ParticleSystem>>& systems) {
    if (systems.empty()) return;
    const auto seed = static_cast<uint32_t>(EffectRandom().Range(0, 100000));
    ForEachValid(systems, [&](ParticleSystem& system) {
        system.main.seed = seed;
        system.main.autoSeed = false;
    });
}

}  // namespace

bool EffectCtrlData::IsComplete(float time) {
    if (!systems) systems = GetComponent<ParticleSystem>();
    if (!systems) return true;
    if (!isPlayed && time >= delayTime) {
        if (systems->IsPlaying()) StopAndClear(*systems);
        systems->Play();
        isPlayed = true;
    }
    return isPlayed && systems->IsStopped();
}

void EffectCtrlData::CleanUp() {
    if (systems) StopAndClear(*systems);
    isPlayed = false;
}

const FieldList& EffectCtrl::Fields() {
    // Define the field list here, not in the header, which would have to include the classes of all fields.
    struct Stored {
        FIELDS(EffectCtrl, lifetime, bPlayChildPS, bSupportChangeColor, systems, animations, emitters, trailRenderers,
               syncParticleSystems, timelineOperation)
    };
    return Stored::Fields();
}

void EffectCtrl::Init(const std::string& path, bool bAddUpdate) {
    if (m_bInit) return;
    if (!followTransform) followPosition = followRotation = false;
    // Effects that follow an object must move in each frame. The others only check whether they have finished.
    if (!bAddUpdate) StopUpdates();
    else if (followTransform) Schedule(EffectUpdateType::Frame, "FrameUpdate:EffectCtrl:");
    else Schedule(EffectUpdateType::Fixed, "FixedUpdate:EffectCtrl:");
    if (!path.empty()) mPath = path;

    PlaySystems();
    startTime = Time::Now();
    ForEachValid(emitters, [](BatchedParticleEmitter& emitter) {
        if (!emitter.IsEnabled) return;
        emitter.IsActive = true;
        emitter.Reset();
        emitter.StartEmit();
    });
    ForEachValid(animations, [](Animation& animation) {
        animation.Stop();
        animation.Play();
    });
    mIsDestroyPending = lifetime > 0;
    if (mIsDestroyPending) Invoke("Destroy", lifetime);
    m_bInit = true;
    if (timelineOperation) timelineOperation->Play(EOperationType::EOT_GFX, {});
}

void EffectCtrl::PlaySystems() {
    ForEachValid(systems, [&](ParticleSystem& system) {
        if (system.IsPlaying()) StopAndClear(system);
        system.Play(bPlayChildPS);
    });

    // Without `systems`, the effect consists of its children with an `EffectCtrlData`. `CheckFinish` starts them later.
    // Here, they only need to be found, the first time that the effect is used.
    if (systems.empty() && !effectCtrlDatas) {
        const auto found = Object().GetComponentsInChildren<EffectCtrlData>(/*withInactive=*/true);
        effectCtrlDatas.emplace(found.begin(), found.end());
    }
}

void EffectCtrl::Schedule(EffectUpdateType type, const char* profilerName) {
    if (!fightGame && type != EffectUpdateType::NONE) fightGame = GetFightGame();
    if (!fightGame) return;
    GameCoreSchedule& schedule = fightGame->coreSchedule();
    const auto onUpdateCB = Bind<&EffectCtrl::onUpdate>(this);
    if (updateType == EffectUpdateType::Frame) schedule.RemoveFrameUpdator(onUpdateCB);
    if (updateType == EffectUpdateType::Fixed) schedule.RemoveFixedUpdator(onUpdateCB);
    updateType = type;
    ProfilerName = profilerName;
    if (type == EffectUpdateType::Frame) schedule.AddFrameUpdator(onUpdateCB);
    if (type == EffectUpdateType::Fixed) schedule.AddFixedUpdator(onUpdateCB);
}

void EffectCtrl::InitLogicData(int32_t nInkChannel, bool bChangedColor, float fBrushScale) {
    SetInk(nInkChannel, bChangedColor && bSupportChangeColor, fBrushScale);
    if (!systems.empty() && systems.front()) bulletTrigger = systems.front()->GetComponent<PVE2ParticleBulletTrigger>();
    UseSameRandomSeed(syncParticleSystems);
}

void EffectCtrl::SetInk(int32_t nInkChannel, bool changeColor, float fBrushScale) {
    const SplatManager* ink = SplatManager::Instance();
    if (!ink) return;
    if (changeColor && mTemplateColors.empty()) {
        for (const auto& system : systems)
            mTemplateColors.push_back(system ? system->colorOverLifetime : ColorOverLifetime());
    }
    ForEachValid(systems, [&](ParticleSystem& system) {
        // Particles paint where they hit something, so only systems with collisions can paint. If there are several,
        // `splatPainter` belongs to the last one.
        if (system.collision.enabled) {
            splatPainter = system.GetComponent<SplatParticlePainter>();
            if (splatPainter) splatPainter->SetPaintData(nInkChannel, fBrushScale);
        }
        if (changeColor) {
            const Color& inkColor = nInkChannel == 0 ? ink->SplatChannel1 : ink->SplatChannel2;
            system.colorOverLifetime = {.enabled = true, .color = inkColor};
        }
    });
}

void EffectCtrl::UnInitLogicData() {
    if (splatPainter) splatPainter->OnRemoveEffect();
}

void EffectCtrl::InitCurveData(std::shared_ptr<MotionCurve> _curve) {
    curve = std::move(_curve);
    Schedule(EffectUpdateType::Frame, kCurveProfiler);
}

void EffectCtrl::EmittingTrail() {
    SetEmitting(trailRenderers, true);
}

void EffectCtrl::UpdateEmitParams(float speed, float distance) {
    if (!(speed > 0)) return;
    ForEachValid(emitters, [&](BatchedParticleEmitter& emitter) {
        if (!emitter.IsEnabled || !emitter.IsActive) return;
        emitter.EmitSpeed = speed;
        emitter.StartLifeTime = distance / speed;
    });
}

void EffectCtrl::onUpdate(float time) {
    if (fightGame && fightGame->Pause()) return;
    // All effects that fly along a curve are measured together, so their names are left out.
    const std::string_view effectName = ProfilerName == kCurveProfiler ? std::string_view() : Object().Name();
    const auto profiler = ProfilerFactory::GetAndStartProfiler(ProfilerName, effectName);

    if (const std::shared_ptr<MotionCurve> flown = curve) {
        const bool isFlying = flown->MoveTargetOnCurve(time) && flown->ValidCurve();
        // When the effect reaches the end of its curve, a listener may remove it. Don't access the effect in this case:
        // its object may already be in use for another one.
        if (!Alive() || curve != flown) return;
        if (!isFlying) return Destroy();
    }

    if (followTransform) Follow();
    CheckFinish();
}

void EffectCtrl::Follow() {
    const Transform& target = *followTransform;
    if (followPosition) {
        const Vector3 worldOffset = GetRealOffset(&target, offset), targetPosition = target.Position();
        // An effect on the ground stays exactly below or above its target: only the height of the offset counts.
        const Vector3 onGround = {targetPosition.x, worldOffset.y + GroundY, targetPosition.z};
        GetTransform().SetPosition(followGround ? onGround : targetPosition + worldOffset);
    }
    if (followRotation) GetTransform().SetLocalRotation(target.LocalRotation());
}

void EffectCtrl::CheckFinish() {
    if (!effectCtrlDatas || effectCtrlDatas->empty()) return;
    const auto time = static_cast<float>(Time::Now() - startTime);
    bool complete = true;
    ForEachValid(*effectCtrlDatas, [&](EffectCtrlData& data) { complete &= data.IsComplete(time); });
    if (complete) Destroy();
}

void EffectCtrl::Pause() {
    if (updateType != EffectUpdateType::NONE) StopUpdates();
    if (mIsDestroyPending) CancelInvoke("Destroy");
    mIsDestroyPending = false;

    ForEachValid(systems, [](ParticleSystem& system) {
        if (system.IsPlaying()) StopAndClear(system);
    });
    ForEachValid(animations, [](Animation& animation) { animation.Stop(); });
    if (effectCtrlDatas) ForEachValid(*effectCtrlDatas, [](EffectCtrlData& data) { data.CleanUp(); });
    // Stop the emitters, even those that a change of the quality settings has disabled while the effect was running.
    if (!emitters.empty()) StopAllCoroutines();
    ForEachValid(emitters, [](BatchedParticleEmitter& emitter) {
        if (emitter.IsEnabled || emitter.IsActive) emitter.OnPause();
    });
    SetEmitting(trailRenderers, false);

    followTransform = nullptr;
    curve = nullptr;
    m_bInit = false;
    if (timelineOperation) timelineOperation->Stop(EOperationType::EOT_GFX);
    if (bulletTrigger) bulletTrigger->OnStop();
}

void EffectCtrl::Destroy() {
    Pause();
    auto* effects = EffectLevelManager::sharedInstance();
    if (!effects || !Alive()) return;
    const bool wasReturnedToPool = effects->RemoveEffect(mPath, &Object());
    if (wasReturnedToPool) return;

    // Other code has created the effect. That code should have stopped the effect before it returned the object to the
    // pool.
    const auto* pools = AssetPoolManager::Instance();
    if (pools && pools->IsObjectInPool(AssetPool::GameObject, mPath, Object())) {
        Debug::LogWarning("[GC]EffectCtrl生命期管理不规范，请检查代码，所有Effect对象都需要用EffectLevelManager管理");
    }
}

void EffectCtrl::ResetForReuse() {
    // Normally, `EffectLevelManager` stops an effect and returns it to its pool. But if other code has returned the
    // effect, it may still be running.
    if (m_bInit) Pause();
    for (size_t i = 0; i < mTemplateColors.size(); ++i) {
        if (systems[i]) systems[i]->colorOverLifetime = mTemplateColors[i];
    }
    lifetime = mTemplateLifetime.value_or(lifetime);
    mTemplateLifetime = lifetime;
    static_cast<EffectFollowing&>(*this) = {};
}

bool EffectCtrl::IsPlaying() const {
    if (timelineOperation && timelineOperation->IsPlaying(EOperationType::EOT_GFX)) return true;
    return std::ranges::any_of(systems,
                               [](const Ref<ParticleSystem>& system) { return system && system->IsPlaying(); });
}

REGISTER_COMPONENT(EffectCtrl)
REGISTER_COMPONENT(EffectCtrlData)

}  // namespace Quillory
