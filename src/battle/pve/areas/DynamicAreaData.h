#pragma once

#include <map>
#include <string_view>

#include "ecs/world/GameEntity.h"
#include "engine/math/Bounds.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

class ActionV2Context;

/// What an area does to an actor.
struct TriggerData {
    /// The action that is started on the actor; below 1 for none.
    int32_t actionId = 0;
    /// Whom the area affects. Only enemies and friends ever are.
    PbProtocol::ERelationType effectRelationType = PbProtocol::ERelationType_All;
    /// Whether the area goes after its first pass.
    bool triggerOnce = false;
    int32_t buffId = 0, buffId_Enemy = 0;
    int32_t buffLevel = 1;
    /// For each actor: the server's time of the area's last turn on him.
    std::map<uint64_t, int64_t> triggerTimestamp;
};

/// A zone that a skill has placed. Metres, and milliseconds of the server's clock.
struct DynamicAreaData {
    PbProtocol::EDynamicAreaType eAreaType = PbProtocol::EDynamicAreaType_Circle;
    float radius = 0, height = 0;
    Vector3 pos;
    TriggerData triggerData;
    /// The least time between two turns on one actor, in milliseconds.
    float interval = 0;
    /// Whether the area goes along with its owner, and whether it ends with him.
    bool bindActorPos = false, isActiveBindActorLive = false;

    // Filled by `Init`.
    int32_t areaId = 0;
    EntityRef owner;
    /// The index of the owner, also once he is gone; 0 without one.
    uint64_t index = 0;
    int32_t camp = 0;
    /// When the area ends; 0 or less for never.
    int64_t destroyTime = 0;
    int32_t srcActionId = 0;
    /// The action that made the area, and which of its runs.
    Ref<ActionV2Context> srcBTree;
    uint32_t srcRun = 0;

    /// The list names the actions whose areas it cancels, "7|8". The first one of an action holds for the whole run.
    void Init(int32_t id, GameEntity* areaOwner, int64_t duration, ActionV2Context& action,
              std::string_view interruptList);
    /// Does the area's work on an actor who stands inside.
    void DoEffect(GameEntity& actor);
    bool IsOver() const;
    /// Stops the area's action, if that still runs.
    void InterruptAction() const;
    /// The box by which areas cancel each other; of an ink grid a point at the origin.
    Bounds Box() const;

private:
    void GiveBuff(GameEntity& actor, int32_t buffId) const;
};

}  // namespace Quillory
