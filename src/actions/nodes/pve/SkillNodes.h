#pragma once

#include <optional>
#include <vector>

#include "actions/nodes/base/ActionNode.h"
#include "battle/ActorHelpers.h"
#include "battle/ai/BlackboardNames.h"
#include "core/events/Event.h"
#include "core/events/EventDefine.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/GameCoreSchedule.h"
#include "engine/base/Debug.h"
#include "engine/base/Error.h"

namespace Quillory {

/// Helper functions for the monster mode's skill nodes.
namespace SkillNodes {

/// Returns the holder of a skill: the actor or, if `ofSummoner` is set and the actor was summoned, its summoner. Null
/// if the summoner has been destroyed.
GameEntity* HolderOf(GameEntity& actor, bool ofSummoner);
/// Returns whether the actor belongs to the local player's camp.
bool IsOnPlayerSide(const GameEntity& actor);
/// Replaces the list's contents with all monsters.
void GetMonsters(std::vector<GameEntity*>& list);
/// Replaces the list's contents with all monsters if the actor belongs to the local player's camp, otherwise with all
/// players.
void GetOpponents(const GameEntity& actor, std::vector<GameEntity*>& list);

/// Cooldown of a skill, measured in fixed-step time. It only applies to the actor that last used the skill: any other
/// actor can use the skill immediately.
class Cooldown {
public:
    /// If the cooldown is over, restarts it and returns true. `seconds` is the length of the cooldown, which the
    /// actor's upgrades can change.
    bool TryUse(GameEntity& actor, float seconds);

private:
    EntityRef mActor;
    double lastFireTime = 0;
};

/// A point at which a skill's volley is aimed, and its angle from the forward direction in degrees.
struct ArcTarget {
    Vector3 position;
    float angle = 0;
};

/// An arc around an object, with several positions at which the volleys of a skill are aimed one after another: first
/// from one end to the other, then back, and so on. Angles are in degrees.
struct TargetArc {
    float startAngle = 0, angleRange = 0, distance = 0;
    /// If this is 0, the positions are random.
    int32_t positionCount = 0;
    /// Whether the first volley is aimed at the start of the arc instead of its end.
    bool isClockwise = true;

    ArcTarget TargetOfVolley(int32_t volleysBefore, const Transform& centre) const;
};

/// A random delay of at least one fixed step.
class RandomDelay {
public:
    void Begin(float from, float to);
    void Step();
    bool IsOver() const { return HasLasted(mWait); }
    bool HasLasted(float seconds) const { return mElapsed >= seconds; }

private:
    float mWait = 0, mElapsed = 0;
};

/// Calls a function in every fixed step of the battle. Nodes can't use their own ticks for this, because the trees of
/// most monsters are only ticked twice a second.
class StepCallback {
public:
    StepCallback() = default;
    StepCallback(const StepCallback&) = delete;
    ~StepCallback() { End(); }

    /// Calls `call` immediately, and then in every fixed step until `End` is called.
    void Begin(const GameCoreSchedule::Updator& call);
    void End();

private:
    GameCoreSchedule::Updator mCall;
};

}  // namespace SkillNodes

/// Base class of nodes whose parameters depend on the level of the skill `skillId`. These nodes have no duration. After
/// calling `ListenToLevels`, a node is notified of each new level that its actor reaches. If the skill's `buff_params`
/// are invalid, there are no parameters for any level.
template <PbProtocol::EActionNodeType Kind, class Record, class Params, void (*Parse)(int32_t, std::vector<Params>&)>
class SkillLevelNode : public ActionNode<Kind, Record> {
protected:
    /// Called when the skill has reached a new level, if there are parameters for it.
    virtual void OnSkillLevel(int32_t level) = 0;
    /// Undoes what the node has set up. Called whenever the node ends, even if the actor no longer exists.
    virtual void CleanUp() {}

    void ListenToLevels() {
        mEvents.Listen(Quilory_ECS_GamePlay_OnBuffLevelChange, Bind<&SkillLevelNode::OnBuffLevelChange>(this));
    }

    const Params* ParamsFor(int32_t level) const {
        return level >= 1 && level <= std::ssize(mLevels) ? &mLevels[level - 1] : nullptr;
    }

    std::vector<Params> mLevels;

private:
    // The buff that has the same ID as the skill contains the parameters for each level.
    void OnInit() final {
        try {
            Parse(this->attribute().skillId, mLevels);
        } catch (const Error& error) {
            mLevels.clear();
            mHasInvalidParams = true;
            Debug::LogError("{0}", error.what());
        }
    }

    void OnUpdate() final {
        if (this->entity) this->OnTick(*this->entity);
    }

    void OnStop() final {
        mEvents.Clear();
        CleanUp();
    }

    void OnBuffLevelChange(const Event& event) {
        if (!event.evtParam || !this->entity) return;
        const int32_t buffId = event.evtParam->iParam, level = event.evtParam->iParam2;
        const int32_t actorIndex = event.evtParam->iParam3;
        // The level of a skill is that of the buff with the same ID.
        const bool isOwnSkill = actorIndex == ActorIndex(*this->entity) && buffId == this->attribute().skillId;
        if (!isOwnSkill) return;
        if (ParamsFor(level)) OnSkillLevel(level);
        // If the skill has no valid parameters at all, an error has already been logged.
        else if (!mHasInvalidParams) Debug::LogWarning("BuffLevel is invalid {0}", level);
    }

    Subscriptions mEvents;
    /// Whether the skill's `buff_params` are invalid.
    bool mHasInvalidParams = false;
};

}  // namespace Quillory
