#pragma once

#include "actions/nodes/base/NodeRecord.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

enum class SummonViewType { All, Friend, Enemy };

/// What a server summons for an action.
struct SummonNodeAttribute : ActionNodeAttribute {
    /// The item that is summoned; 0 for a copy of the caster.
    int32_t actorID = 0;
    Vector3 offset, rotate;
    /// Metres in front of the player, when the request names no place.
    float distance = 1;
    int32_t weaponItemID = 0;
    SummonViewType viewType = SummonViewType::All;
    /// How many seconds the summon stays; 0 or less for ever.
    float duringTime = 0;
    PbProtocol::EActorType actorType = PbProtocol::EActorType_None;
    bool inheritName = false;
    int32_t agentID = 0;
    bool lifeOwner = false;
    /// The summon's camp; 0 or less for the summoner's.
    int32_t camp = 0;
    /// What summons. With `EbuffAddType_Skill` the local server summons item 100 for the skill's duration.
    PbProtocol::EbuffAddType summonType = PbProtocol::EbuffAddType_Skill;
    bool isNavmesh = false;

    FIELDS(SummonNodeAttribute, actorID, offset, rotate, distance, weaponItemID, viewType, duringTime, actorType,
           inheritName, agentID, lifeOwner, camp, summonType, isNavmesh)
};

}  // namespace Quillory
