#pragma once

#include "engine/animation/Animation.h"
#include "engine/particles/ParticleSystem.h"

namespace Quillory {

class BatchedParticleEmitter;
class FightGame;
class MotionCurve;
class PVE2ParticleBulletTrigger;
class SplatParticlePainter;
class TimelineOperation;
class TrailRenderer;

enum class EffectUpdateType : int32_t { NONE = 0, Fixed = 1, Frame = 2 };

/// A part of an effect that starts later than the rest.
class EffectCtrlData final : public Component {
public:
    float delayTime = 0;
    /// The particle system to start after `delayTime`. If null, uses the particle system of this object.
    Ref<ParticleSystem> systems;

    FIELDS(EffectCtrlData, delayTime, systems)

    /// Starts the particle system after `delayTime`, and returns whether it has finished. `time` is in seconds since
    /// the start of the effect.
    bool IsComplete(float time);
    void CleanUp();

private:
    bool isPlayed = false;
};

/// How an effect follows another object. Set this before the effect starts.
struct EffectFollowing {
    Ref<Transform> followTransform;
    bool followPosition = true;
    bool followRotation = true;
    /// Whether the effect only follows the object horizontally. Its height is then `GroundY` plus the vertical part of
    /// `offset`. The horizontal part of `offset` is ignored.
    bool followGround = false;
    float GroundY = 0;
    /// Offset in the local space of `followTransform`.
    Vector3 offset;
};

/// Starts, stops and moves all parts of a visual effect. Attached to its root.
class EffectCtrl final : public Component, public EffectFollowing {
public:
    /// Seconds until the effect ends. If this is 0, the code that started the effect must end it.
    float lifetime = 0;
    bool bPlayChildPS = false;
    /// Whether `InitLogicData` may change the effect's colour to that of a team's ink.
    bool bSupportChangeColor = false;
    /// Particle systems that start together with the effect. If the list is empty, the effect consists of its children
    /// with an `EffectCtrlData`, and ends when all of them have finished.
    std::vector<Ref<ParticleSystem>> systems;
    std::vector<Ref<Animation>> animations;
    std::vector<Ref<BatchedParticleEmitter>> emitters;
    std::vector<Ref<TrailRenderer>> trailRenderers;
    /// Particle systems that must use the same random seed, so that they look the same.
    std::vector<Ref<ParticleSystem>> syncParticleSystems;
    Ref<TimelineOperation> timelineOperation;

    /// Paints ink where the particles hit something. Null if they don't paint ink. Set by `InitLogicData`.
    Ref<SplatParticlePainter> splatPainter;
    /// Handles hits if the particles are the bullets of a skill, otherwise null. Set by `InitLogicData`.
    Ref<PVE2ParticleBulletTrigger> bulletTrigger;

    static const FieldList& Fields();
    METHODS(EffectCtrl, Destroy)

    /// Sets how the effect follows an object. Values that aren't given are reset to their defaults.
    void SetFollowing(const EffectFollowing& following) { static_cast<EffectFollowing&>(*this) = following; }
    /// Starts the effect, unless it is already running. If `path` is empty, keeps the previous path. If `bAddUpdate` is
    /// false, the effect can't follow an object or fly along a curve, and its delayed parts never start.
    void Init(const std::string& path, bool bAddUpdate);
    /// Starts the effect with all its parts, unless it is already running.
    void Play() { Init(/*path=*/"", /*bAddUpdate=*/true); }
    /// Sets the ink that the effect paints, and a common random seed for `syncParticleSystems`. Also finds the
    /// `bulletTrigger`. If `bChangedColor` is true, the effect gets the colour of the ink. `nInkChannel` is 0 for the
    /// ink of the local player's camp, otherwise 1.
    void InitLogicData(int32_t nInkChannel, bool bChangedColor, float fBrushScale);
    void UnInitLogicData();
    /// Makes the effect fly along a curve that the caller has set up. The effect ends at the end of the curve.
    void InitCurveData(std::shared_ptr<MotionCurve> _curve);
    void EmittingTrail();
    /// Sets the speed of the particles in `emitters`. Chooses their lifetime so that they fly the given distance.
    void UpdateEmitParams(float speed, float distance);

    /// Stops the effect and removes its particles. Despite its name, the effect can't continue afterwards. `Play`
    /// starts it from the beginning.
    void Pause();
    /// Stops the effect. If it came from the `EffectLevelManager`, returns it to its pool. Otherwise, the object is
    /// left to the code that created it.
    void Destroy();
    /// Called when the effect is taken from its pool. Resets everything that was set for its previous use.
    void ResetForReuse();

    bool IsStarted() const { return m_bInit; }
    /// Returns whether the effect's timeline or one of `systems` is playing.
    bool IsPlaying() const;
    /// Returns the asset path under which the effect is pooled.
    const std::string& Path() const { return mPath; }

    /// Called in each fixed step or in each frame, depending on `updateType`.
    void onUpdate(float time);
    /// Starts the parts with an `EffectCtrlData` that are due. Ends the effect when all of them have finished.
    void CheckFinish();

protected:
    void Awake() override { mTemplateLifetime = mTemplateLifetime.value_or(lifetime); }

private:
    /// Sets how often `onUpdate` is called. The profiler records its duration under `profilerName`.
    void Schedule(EffectUpdateType type, const char* profilerName);
    void StopUpdates() { Schedule(EffectUpdateType::NONE, ""); }
    void PlaySystems();
    void SetInk(int32_t nInkChannel, bool changeColor, float fBrushScale);
    void Follow();

    std::string mPath;
    /// The `lifetime` that the template defines. Users of the effect can change `lifetime`.
    std::optional<float> mTemplateLifetime;
    /// The colours that the template defines for each of `systems`. Empty until `SetInk` first replaces them.
    std::vector<ColorOverLifetime> mTemplateColors;
    /// The parts of an effect without `systems`. Empty until the effect starts for the first time.
    std::optional<std::vector<Ref<EffectCtrlData>>> effectCtrlDatas;
    std::shared_ptr<MotionCurve> curve;
    Ref<FightGame> fightGame;
    EffectUpdateType updateType = EffectUpdateType::NONE;
    const char* ProfilerName = "";
    double startTime = 0;
    bool m_bInit = false;
    /// Whether a delayed call of `Destroy` is pending.
    bool mIsDestroyPending = false;
};

}  // namespace Quillory
