#pragma once

#include <deque>

#include "core/events/Subscriptions.h"
#include "ecs/world/GameComponents.h"

namespace Quillory {

class TimelineDirector;

/// Plays the opening sequence and then starts the match. The match starts when the sequence has ended and the server
/// has announced the start, in either order. Attached to the scene entity.
class InitBattleComponent final : public IComponent {
public:
    /// Allows the opening sequence to start. Called when the first actor exists.
    void StartInit() { mIsStartInit = true; }
    /// Returns whether the opening sequence may start but hasn't started yet.
    bool IsStartInit() const { return mIsStartInit && !mIsInit; }
    /// Sets whether the opening sequence has started. From then on, the component reacts when the match status changes.
    void SetIsInit(bool isInit);
    /// Postpones an event until the match starts.
    void AddPendingChooseSkillEvent(EventDefine event) { mPendingChooseSkill.push_back(event); }

    /// Pauses the battle and plays the scene's timeline, if there is one. Does neither if the player reconnects after
    /// the opening sequence.
    void PlayOpening();
    /// Returns the timeline of the opening sequence, or null if it isn't playing.
    TimelineDirector* GetTimelineDirector() const { return mDirector.get(); }
    void SetTimelineDirector(std::shared_ptr<TimelineDirector> director);

    /// Called after a reconnect. Tells the server again that the opening sequence has ended, because the first message
    /// may have been lost.
    void OnReconnect();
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
    /// Seconds since the start of the match. Only counted until the controls appear.
    float mWaited = 0;
    std::shared_ptr<TimelineDirector> mDirector;
    std::deque<EventDefine> mPendingChooseSkill;
    Subscriptions mEvents;
};

}  // namespace Quillory
