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
    /// An actor has come: the opening may run.
    void StartInit() { mIsStartInit = true; }
    bool IsStartInit() const { return mIsStartInit && !mIsInit; }
    /// From true on, it follows the scene's status.
    void SetIsInit(bool isInit);
    /// Holds an event back until the fight starts.
    void AddPendingChooseSkillEvent(EventDefine event) { mPendingChooseSkill.push_back(event); }

    /// Pauses the battle and plays the scene's timeline, as far as there is one to see.
    void PlayOpening();
    /// None while no opening plays.
    TimelineDirector* GetTimelineDirector() const { return mDirector.get(); }
    void SetTimelineDirector(std::shared_ptr<TimelineDirector> director);

    /// What the client had to say when the opening ended may have been lost with the link.
    void OnReturn();
    void CheckSceneStatus();
    void BattleStart();
    void SendTimeLineFinishReq();

    void InternalDestroy() override;

private:
    void OnStatusChange(const Event&) { CheckSceneStatus(); }
    void WatchTimeline(float);
    void ShowControls(float);
    void EndOpenShow();

    bool mIsInit = false;
    bool mIsStartInit = false;
    std::shared_ptr<TimelineDirector> mDirector;
    std::deque<EventDefine> mPendingChooseSkill;
    Subscriptions mEvents;
};

}  // namespace Quillory
