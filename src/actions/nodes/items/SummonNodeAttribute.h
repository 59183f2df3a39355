#pragma once

#include "actions/nodes/base/NodeRecord.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

enum class SummonViewType { All, Friend, Enemy };

/// Describes what the server summons for an action.
struct SummonNodeAttribute : ActionNodeAttribute {
    /// ID of the item to summon; 0 for a copy of the caster.
    int32_t actorID = 0;
    Vector3 offset, rotate;
    /// Distance in front of the player in metres. Only used if the request has neither a position nor a direction.
    float distance = 1;
    int32_t weaponItemID = 0;
    SummonViewType viewType = SummonViewType::All;
    /// Lifetime in seconds; 0 or less for no limit.
    float duringTime = 0;
    PbProtocol::EActorType actorType = PbProtocol::EActorType_None;
    bool inheritName = false;
    int32_t agentID = 0;
    bool lifeOwner = false;
    /// Camp of the summon; 0 or less for the summoner's camp.
    int32_t camp = 0;
    /// What causes the summoning. In offline battles, `EbuffAddType_Skill` replaces `actorID` with 100, and
    /// `duringTime` with the duration of the skill.
    PbProtocol::EbuffAddType summonType = PbProtocol::EbuffAddType_Skill;
    bool isNavmesh = false;

    FIELDS(SummonNodeAttribute, actorID, offset, rotate, distance, weaponItemID, viewType, duringTime, actorType,
           inheritName, agentID, lifeOwner, camp, summonType, isNavmesh)
};

}  // namespace Quillory
