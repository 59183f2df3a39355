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
    /// The system that starts later; none for the one on its own object.
    Ref<ParticleSystem> systems;

    FIELDS(EffectCtrlData, delayTime, systems)

    /// Starts the system when its time has come; `time` counts from the start of the effect.
    bool IsComplete(float time);
    void CleanUp();

private:
    bool isPlayed = false;
};

/// How an effect goes along with something; its user sets this ahead of the start.
struct EffectFollowing {
    Ref<Transform> followTransform;
    bool followPosition = true;
    bool followRotation = true;
    /// Keeps the effect at `GroundY`, above which only the offset's height counts.
    bool followGround = false;
    float GroundY = 0;
    /// The offset along the axes of what the effect follows.
    Vector3 offset;
};

/// On the root of a visual effect: starts and stops everything that plays in it, moves it, and ends it.
class EffectCtrl final : public Component, public EffectFollowing {
public:
    /// Seconds until the effect ends itself; 0 when its owner ends it.
    float lifetime = 0;
    bool bPlayChildPS = false;
    /// Whether the effect can take the colour of ink.
    bool bSupportChangeColor = false;
    /// The systems that start at once. Without any, the `EffectCtrlData` below play, and the effect ends with the last.
    std::vector<Ref<ParticleSystem>> systems;
    std::vector<Ref<Animation>> animations;
    std::vector<Ref<BatchedParticleEmitter>> emitters;
    std::vector<Ref<TrailRenderer>> trailRenderers;
    /// Systems that share one seed.
    std::vector<Ref<ParticleSystem>> syncParticleSystems;
    Ref<TimelineOperation> timelineOperation;

    /// What paints for the effect, found by `InitLogicData`.
    Ref<SplatParticlePainter> splatPainter;
    Ref<PVE2ParticleBulletTrigger> bulletTrigger;

    static const FieldList& Fields();
    METHODS(EffectCtrl, Destroy)

    /// Starts the effect, unless it is started. An empty path leaves the one it has. Without `bAddUpdate` it neither
    /// follows nor flies, and its delayed parts never start.
    void Init(const std::string& path, bool bAddUpdate);
    /// Sets up the ink. Channel 0 is that of the local player's camp.
    void InitLogicData(int32_t nInkChannel, bool bChangedColor, float fBrushScale);
    void UnInitLogicData();
    /// Lets the effect fly along a curve that the caller has set up, and end with it.
    void InitCurveData(std::shared_ptr<MotionCurve> _curve);
    void EmittingTrail();
    /// Lets the batched particles live as long as a flight at that speed takes.
    void UpdateEmitParams(float speed, float distance);

    void Pause();
    /// Pauses the effect, and gives it back if the `EffectLevelManager` has lent it.
    void Destroy();
    /// Forgets what the effect's last user has set.
    void ResetForReuse();

    bool IsStarted() const { return m_bInit; }
    /// Whether the effect's timeline or one of `systems` plays.
    bool IsPlaying() const;
    /// The asset path under which the effect is pooled.
    const std::string& Path() const { return mPath; }

    void onUpdate(float time);
    void CheckFinish();

protected:
    void Awake() override { mTemplateLifetime = mTemplateLifetime.value_or(lifetime); }

private:
    void Schedule(EffectUpdateType type, const char* profilerName);
    void PlaySystems();
    void Follow();

    std::string mPath;
    std::optional<float> mTemplateLifetime;
    std::optional<std::vector<Ref<EffectCtrlData>>> effectCtrlDatas;
    std::shared_ptr<MotionCurve> curve;
    Ref<FightGame> fightGame;
    EffectUpdateType updateType = EffectUpdateType::NONE;
    const char* ProfilerName = "";
    double startTime = 0;
    bool m_bInit = false;
    /// Whether the delayed `Destroy` is on its way.
    bool mTimed = false;
};

}  // namespace Quillory
