#pragma once

#include <map>
#include <string_view>

#include "ecs/world/GameEntity.h"
#include "engine/math/Bounds.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class ActionV2Context;

/// Effect of an area on the actors inside it.
struct TriggerData {
    /// Action that the area starts on an actor; none if less than 1.
    int32_t actionId = 0;
    /// Which actors the area affects. Only the values for friends and enemies are supported.
    PbProtocol::ERelationType effectRelationType = PbProtocol::ERelationType_All;
    /// Whether the area ends after its first update.
    bool triggerOnce = false;
    int32_t buffId = 0, buffId_Enemy = 0;
    int32_t buffLevel = 1;
    /// Server time at which the area last affected each actor.
    std::map<uint64_t, int64_t> triggerTimestamp;
};

/// An area created by a skill. Distances are in metres, times in milliseconds of server time.
struct DynamicAreaData {
    PbProtocol::EDynamicAreaType eAreaType = PbProtocol::EDynamicAreaType_Circle;
    float radius = 0, height = 0;
    Vector3 pos;
    TriggerData triggerData;
    /// Minimum time between effects on the same actor, in milliseconds.
    float interval = 0;
    /// `bindActorPos`: the area moves with its owner. `isActiveBindActorLive`: the area ends when its owner dies.
    bool bindActorPos = false, isActiveBindActorLive = false;

    // Set by `Init`.
    int32_t areaId = 0;
    EntityRef owner;
    /// Index of the owner, which is kept when the owner is destroyed. 0 if there is no owner.
    uint64_t index = 0;
    int32_t camp = 0;
    /// Time at which the area ends; 0 or less if it never ends.
    int64_t destroyTime = 0;
    int32_t srcActionId = 0;
    /// The action that created the area, and its run number, which changes when the action is restarted.
    Ref<ActionV2Context> srcBTree;
    uint32_t srcRun = 0;

    /// `interruptList`: IDs of other actions, such as "7|8". An area that `action` creates cancels the areas of these
    /// actions. Only the first list that is passed for an action counts; it is kept until the game exits.
    void Init(int32_t id, GameEntity* areaOwner, int64_t duration, ActionV2Context& action,
              std::string_view interruptList);
    /// Applies the area's effect to an actor inside it, at most once per `interval`.
    void DoEffect(GameEntity& actor);
    bool IsOver() const;
    /// Stops the action that created the area, if it is still running.
    void InterruptAction() const;
    /// Returns the area's bounding box, which is used to find overlapping areas. If the area is ground painted with
    /// ink, the box is a point at the origin.
    Bounds Box() const;

private:
    /// Starts the area's action on the actor, and gives it this buff.
    void AffectActor(GameEntity& actor, int32_t buffId) const;
};

}  // namespace Quillory
