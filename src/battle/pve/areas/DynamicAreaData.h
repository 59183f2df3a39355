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
    /// Started on him; below 1 for none.
    int32_t actionId = 0;
    /// Only enemies and friends are ever affected.
    PbProtocol::ERelationType effectRelationType = PbProtocol::ERelationType_All;
    /// The area goes after its first pass.
    bool triggerOnce = false;
    int32_t buffId = 0, buffId_Enemy = 0;
    int32_t buffLevel = 1;
    /// By actor: the server's time of its last turn on him.
    std::map<uint64_t, int64_t> triggerTimestamp;
};

/// A zone that a skill has placed. Metres, and milliseconds of the server's clock.
struct DynamicAreaData {
    PbProtocol::EDynamicAreaType eAreaType = PbProtocol::EDynamicAreaType_Circle;
    float radius = 0, height = 0;
    Vector3 pos;
    TriggerData triggerData;
    /// At least between two turns on one actor.
    float interval = 0;
    /// It goes with its owner, and it ends with him.
    bool bindActorPos = false, isActiveBindActorLive = false;

    // Filled by `Init`.
    int32_t areaId = 0;
    EntityRef owner;
    /// The owner's, also once he is gone; 0 without one.
    uint64_t index = 0;
    int32_t camp = 0;
    /// 0 or less for never.
    int64_t destroyTime = 0;
    int32_t srcActionId = 0;
    /// The action that made it, and which of its runs.
    Ref<ActionV2Context> srcBTree;
    uint32_t srcRun = 0;

    /// The list names the actions whose areas it cancels, "7|8". The first one of an action holds for the whole run.
    void Init(int32_t id, GameEntity* areaOwner, int64_t duration, ActionV2Context& action,
              std::string_view interruptList);
    /// On one who stands inside.
    void DoEffect(GameEntity& actor);
    bool IsOver() const;
    /// If that still runs.
    void InterruptAction() const;
    /// By which areas cancel each other; of an ink grid a point at the origin.
    Bounds Box() const;

private:
    void GiveBuff(GameEntity& actor, int32_t buffId) const;
};

}  // namespace Quillory
