#pragma once

#include <optional>
#include <vector>

#include "actions/nodes/base/ActionNode.h"
#include "battle/ActorFacts.h"
#include "battle/ai/BlackboardNames.h"
#include "core/events/Event.h"
#include "core/events/EventDefine.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/GameCoreSchedule.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"

namespace Quillory {

/// What the nodes of the monster mode's skills share.
namespace SkillNodes {

/// Who holds the skill: a summon's owner, when asked for, and none once he is gone; else the actor himself.
GameEntity* HolderOf(GameEntity& actor, bool ofSummoner);
/// Whether the actor is of the local player's camp.
bool IsOnPlayerSide(const GameEntity& actor);
/// These two fill the list with the monsters, or with the actor's opponents, in place of what it held.
void GetMonsters(std::vector<GameEntity*>& list);
void GetOpponents(const GameEntity& actor, std::vector<GameEntity*>& list);

/// Lets a thing happen again once so many seconds of fixed time have passed; at once for another actor.
class Cooldown {
public:
    /// Whether the thing happens now. The seconds are those without the actor's upgrade.
    bool Take(GameEntity& actor, float seconds);

private:
    EntityRef mActor;
    double lastFireTime = 0;
};

/// A wait of a random length, counted in fixed steps; it takes at least one.
class StepWait {
public:
    void Begin(float from, float to);
    void Step();
    bool IsOver() const { return HasLasted(mWait); }
    bool HasLasted(float seconds) const { return mElapsed >= seconds; }

private:
    float mWait = 0, mElapsed = 0;
};

/// Calls at every fixed step of the running battle: a crowd monster's trees tick far less often.
class EachStep {
public:
    EachStep() = default;
    EachStep(const EachStep&) = delete;
    ~EachStep() { End(); }

    /// Begins the calls, with one at once for the present step.
    void Begin(const GameCoreSchedule::Updator& call);
    void End();

private:
    GameCoreSchedule::Updator mCall;
};

}  // namespace SkillNodes

/// A node with a row of numbers for each level of the skill `skillId`. It has no duration, and follows the level-ups of
/// its actor from `ListenToLevels` to its stop. A malformed text leaves it without rows.
template <PbProtocol::EActionNodeType Kind, class Record, class Params, void (*Parse)(int32_t, std::vector<Params>&)>
class SkillLevelNode : public ActionNode<Kind, Record> {
protected:
    /// Takes over a new level of the skill, which has a row.
    virtual void OnLevel(int32_t level) = 0;
    /// Undoes what the node has set up: at every stop, also without an actor.
    virtual void LetGo() {}

    void ListenToLevels() {
        mEvents.Listen(Quilory_ECS_GamePlay_OnBuffLevelChange, Bind<&SkillLevelNode::OnBuffLevelChange>(this));
    }

    const Params* RowOf(int32_t level) const {
        return level >= 1 && level <= std::ssize(mLevels) ? &mLevels[level - 1] : nullptr;
    }

    std::vector<Params> mLevels;

private:
    void OnInit() final {
        try {
            Parse(this->attribute().skillId, mLevels);
        } catch (const Error& error) {
            mLevels.clear();
            mMalformed = true;
            Debug::LogError("{0}", error.what());
        }
    }

    void OnUpdate() final {
        if (this->entity) this->OnTick(*this->entity);
    }

    void OnStop() final {
        mEvents.Clear();
        LetGo();
    }

    void OnBuffLevelChange(const Event& event) {
        if (!event.evtParam || !this->entity) return;
        const EvtParam& change = *event.evtParam;
        if (change.iParam3 != ActorIndex(*this->entity) || change.iParam != this->attribute().skillId) return;
        if (RowOf(change.iParam2)) OnLevel(change.iParam2);
        else if (!mMalformed) Debug::LogWarning("BuffLevel is invalid {0}", change.iParam2);
    }

    Subscriptions mEvents;
    /// Whether the text was malformed, which has had its one line of the log.
    bool mMalformed = false;
};

}  // namespace Quillory
