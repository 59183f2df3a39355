#include "actions/runner/ActionMessages.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/match/SceneComponent.h"
#include "battle/weapons/timeline/TimelineManager.h"
#include "core/tasks/SchedularManager.h"
#include "engine/animation/Animation.h"
#include "engine/scene/ComponentClass.h"
#include "engine/text/Label.h"
#include "engine/timeline/CameraBrain.h"
#include "engine/timeline/PlayableDirector.h"
#include "render/audio/AudioManager.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Widgets.h"
#include "ui/hud/guide/GuideController.h"
#include "ui/hud/guide/GuideEvents.h"

namespace Quillory {

namespace {

constexpr int32_t kNoClip = -1, kNoStep = -1;

/// Calls `callback` once after the given time, or immediately if there is no scheduler. Destroying the callback's owner
/// cancels the call.
void ScheduleOnce(const ScheduleCallback& callback, float seconds) {
    if (auto* scheduler = Manager::Get<SchedularManager>()) {
        scheduler->AddSchedule(callback, /*interval=*/0, /*delay=*/seconds, /*loop_count=*/1);
    } else {
        callback(0);
    }
}

/// Plays a voice clip. Returns a tag for stopping it; 0 if nothing is played.
uint32_t Speak(int32_t clipId) {
    AudioManager* audio = AudioManager::sharedInstance();
    return audio && clipId != kNoClip ? audio->Play2DVoiceByClipID(clipId) : 0;
}

void ShowAll(const std::vector<Ref<SceneObject>>& objects, bool visible) {
    for (const Ref<SceneObject>& object : objects) HudUtil::Show(object, visible);
}

}  // namespace

/// Shows the objects, animations and text of a tutorial step, and plays its voice clip.
class IngameGuideTrigger final : public Component {
public:
    FIELDS(IngameGuideTrigger, uILocalEvent, delayTime, isActive, gameObjects, animations, DeactivegameObjectsOnStart,
           DeactivegameObjects, tipsText, tips, guideId, clipId)

private:
    void Awake() override { mEvents.Listen(uILocalEvent, Bind<&IngameGuideTrigger::_onEventHandler>(this)); }

    void _onEventHandler(const Event& event) {
        const auto record = ReadEvent<SwitchIngameGuideStepEvent>(event);
        if (record.previousStep == guideId) {
            isActive = false;
            ShowAll(DeactivegameObjects, false);
        }
        if (record.newStep != guideId) return;
        isActive = true;
        ScheduleOnce(Bind<&IngameGuideTrigger::OnStartTrigger>(this), static_cast<float>(delayTime) / 1000);
    }

    /// Called when the delay after the start of the step is over.
    void OnStartTrigger(float) {
        // The step may have ended during the delay.
        if (!isActive) return;
        Speak(clipId);
        ShowAll(gameObjects, true);
        ShowAll(DeactivegameObjectsOnStart, false);
        for (const Ref<Animation>& animation : animations) {
            if (!animation) continue;
            animation->Stop();
            animation->Play();
        }
        if (tipsText && !tips.empty()) tipsText->SetText(HudUtil::Localize(tips, "Common"));
    }

    /// The event to listen for. Must have the values of a `SwitchIngameGuideStepEvent`.
    int32_t uILocalEvent = Quillory_ECS_UI_SwitchIngameGuideStep;
    /// Delay after the start of the step, in milliseconds.
    int32_t delayTime = 0;
    /// Whether the step is in progress.
    bool isActive = false;
    /// Objects that are activated when the step starts.
    std::vector<Ref<SceneObject>> gameObjects;
    /// Animations that are played when the step starts.
    std::vector<Ref<Animation>> animations;
    /// `DeactivegameObjectsOnStart` are deactivated when the step starts, `DeactivegameObjects` when it ends.
    std::vector<Ref<SceneObject>> DeactivegameObjectsOnStart, DeactivegameObjects;
    Ref<Label> tipsText;
    /// Key of the text in the language file "Common".
    std::string tips;
    int32_t guideId = -1, clipId = kNoClip;
    Subscriptions mEvents;
};
REGISTER_COMPONENT(IngameGuideTrigger)

/// Plays a timeline during a step. Requests the next step when the timeline stops.
class IngameGuidePlayTimeLine final : public Component {
public:
    FIELDS(IngameGuidePlayTimeLine, uILocalEvent, guideId, isActive, clipId, stopClip, delayTime, playableDirector,
           nextGuideId)

private:
    void Awake() override {
        mEvents.Listen(uILocalEvent, Bind<&IngameGuidePlayTimeLine::_onEventHandler>(this));
        if (playableDirector) playableDirector->AddStopped({this, [this](PlayableDirector&) { Stop(); }});
    }

    /// Called for the event `uILocalEvent`, which usually reports that one step has ended and another one starts.
    void _onEventHandler(const Event& event) {
        // Other events have no step. With them, `OnStartTrigger` only plays the timeline if the object template has set
        // `isActive`.
        if (event.evtName == Quillory_ECS_UI_SwitchIngameGuideStep) {
            const auto record = ReadEvent<SwitchIngameGuideStepEvent>(event);
            if (record.previousStep == guideId) {
                isActive = false;
                Stop();
            }
            if (record.newStep != guideId) return;
            isActive = true;
        }
        ScheduleOnce(Bind<&IngameGuidePlayTimeLine::OnStartTrigger>(this), delayTime);
    }

    void OnStartTrigger(float) {
        // The step may have ended during the delay.
        if (!isActive) return;
        clipIndex = Speak(clipId);
        if (!playableDirector) return;
        LetTimelineMoveCamera(true);
        playableDirector->Play();
        SetTimelineState(ETP_Playing);
    }

    /// Called when the timeline has stopped, and when the step ends. If the timeline is still playing at the end of the
    /// step, this function runs twice, because stopping the timeline calls it again.
    void Stop() {
        if (!playableDirector) return;
        playableDirector->Stop();
        LetTimelineMoveCamera(false);
        SetTimelineState(ETP_PlayEnd);
        if (nextGuideId != kNoStep) RequestGuideStep(nextGuideId);
        AudioManager* audio = AudioManager::sharedInstance();
        if (audio && stopClip && clipId != kNoClip) audio->StopAudioByTag(clipIndex);
    }

    /// Has no effect on a timeline without a camera track: the camera stands still while such a timeline plays.
    void LetTimelineMoveCamera(bool on) const {
        const auto& timeline = playableDirector->timeline;
        auto* scene = GetSceneComponent<SceneComponent>();
        CameraBrain* brain = scene ? scene->cameraBrain() : nullptr;
        if (brain && timeline && std::ranges::count(timeline->tracks, TrackKind::Camera, &TimelineTrack::kind) > 0)
            brain->SetEnabled(on);
    }

    static void SetTimelineState(ETimelinePlayStatus state) {
        if (TimelineManager* timelines = TimelineManager::Instance()) timelines->m_kTimelineState = state;
    }

    /// The event that starts the timeline. Usually, this is the start of a step. With any other event, the timeline
    /// only plays if the template sets `isActive`.
    int32_t uILocalEvent = Quillory_ECS_UI_SwitchIngameGuideStep;
    /// The step during which the timeline plays.
    int32_t guideId = -1;
    /// Whether the step is in progress.
    bool isActive = false;
    int32_t clipId = 0;
    uint32_t clipIndex = 0;
    bool stopClip = false;
    /// Delay after the start of the step, in seconds.
    float delayTime = 0;
    Ref<PlayableDirector> playableDirector;
    int32_t nextGuideId = kNoStep;
    Subscriptions mEvents;
};
REGISTER_COMPONENT(IngameGuidePlayTimeLine)

/// When a tutorial step starts, asks the server to summon an actor at a given position.
class GuideTriggerSummon final : public Component {
public:
    FIELDS(GuideTriggerSummon, delayTime, guideID, TriggerAction, transforms, clipId)

private:
    void Awake() override {
        mEvents.Listen(Quillory_ECS_UI_SwitchIngameGuideStep, Bind<&GuideTriggerSummon::_onEventHandler>(this));
    }

    void _onEventHandler(const SwitchIngameGuideStepEvent& record) {
        if (record.newStep != guideID) return;
        ScheduleOnce(Bind<&GuideTriggerSummon::Summon>(this), static_cast<float>(delayTime) / 1000);
    }

    void Summon(float) {
        Speak(clipId);
        const GameEntity* player = LocalPlayer();
        // Without a player, the actor can't be summoned. Skip to the next step.
        if (!player) return RequestGuideStep(guideID + 1);
        const Transform& target = transforms ? *transforms : GetTransform();
        ActionMessages::SendSummon(TriggerAction, *player, target.Position(), target.EulerAngles());
    }

    /// Delay after the start of the step, in milliseconds.
    int32_t delayTime = 0;
    int32_t guideID = 0, TriggerAction = 0;
    /// Position of the summoned actor. Defaults to this object's own transform.
    Ref<Transform> transforms;
    int32_t clipId = kNoClip;
    Subscriptions mEvents;
};
REGISTER_COMPONENT(GuideTriggerSummon)

/// After a delay, activates or deactivates an object. The delay starts when this component is enabled.
class IngameGuideDelayActive final : public Component {
public:
    FIELDS(IngameGuideDelayActive, active, delayTime, obj)

private:
    void OnEnable() override { ScheduleOnce(Bind<&IngameGuideDelayActive::DoSetActive>(this), delayTime / 1000); }

    void OnDisable() override {
        auto* scheduler = Manager::Get<SchedularManager>();
        if (scheduler) scheduler->RemoveSchedule(Bind<&IngameGuideDelayActive::DoSetActive>(this));
    }

    void DoSetActive(float) { HudUtil::Show(obj, active); }

    bool active = true;
    /// Delay in milliseconds.
    float delayTime = 1;
    Ref<SceneObject> obj;
};
REGISTER_COMPONENT(IngameGuideDelayActive)

}  // namespace Quillory
