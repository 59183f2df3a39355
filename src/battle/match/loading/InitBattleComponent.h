#pragma once

#include <deque>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

class TimelineDirector;

/// Leads from the first actor through the opening into the fight; on the scene entity. The fight starts when the
/// timeline has ended and the server says so, in either order.
class InitBattleComponent final : public IComponent {
public:
    /// Lets the opening run, since an actor has come.
    void StartInit() { mIsStartInit = true; }
    bool IsStartInit() const { return mIsStartInit && !mIsInit; }
    /// Marks the opening as begun. From true on, the component follows the scene's status.
    void SetIsInit(bool isInit);
    /// Holds an event back until the fight starts.
    void AddPendingChooseSkillEvent(EventDefine event) { mPendingChooseSkill.push_back(event); }

    /// Pauses the battle and plays the scene's timeline, as far as there is one to see.
    void PlayOpening();
    /// The opening's timeline; none while no opening plays.
    TimelineDirector* GetTimelineDirector() const { return mDirector.get(); }
    void SetTimelineDirector(std::shared_ptr<TimelineDirector> director);

    /// Says again what the client had to say when the opening ended, since it may have been lost with the link.
    void OnReturn();
    void CheckSceneStatus();
    void BattleStart();
    void SendTimeLineFinishReq();

    void InternalDestroy() override;

private:
    void OnStatusChange(const Event&) { CheckSceneStatus(); }
    void WatchTimeline(float);
    void ShowControls(float passed);
    void EndOpenShow();

    bool mIsInit = false;
    bool mIsStartInit = false;
    /// Seconds since the start, until he has the controls.
    float mWaited = 0;
    std::shared_ptr<TimelineDirector> mDirector;
    std::deque<EventDefine> mPendingChooseSkill;
    Subscriptions mEvents;
};

}  // namespace Quillory
