#include "battle/actors/life/ActorRecords.h"

#include "battle/ActorHelpers.h"
#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/FightGame.h"
#include "battle/GameValues.h"
#include "battle/actors/life/ActorSections.h"
#include "battle/actors/life/PreCreateActorComponent.h"
#include "battle/actors/life/PveActorSetUp.h"
#include "battle/actors/state/EntitySurvivalComponent.h"
#include "battle/events/MapEvents.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/InitBattleComponent.h"
#include "battle/pve/PVE2GamePlayUtils.h"
#include "core/events/RaiseEvent.h"
#include "core/profiling/ProfilerFactory.h"
#include "ecs/framework/IdComponent.h"
#include "engine/math/Numbers.h"
#include "protocol/messages/Battle.h"
#include "protocol/messages/Enums.h"

namespace Quillory::ActorRecords {

using namespace PbProtocol;

namespace {

/// Returns whether the record contains a section, an `EActorInfoParseType`. If `parseType` is 0, it contains all.
bool HasSection(const ActorInfo& info, int32_t section) {
    return info.parseType == 0 || (info.parseType & section) == section;
}

/// Creates an actor, or completes the entity of an actor that the server had announced before
/// (`PreCreateActorComponent`).
EntityRef createActor(const ActorInfo& info) {
    const auto profiler = ProfilerFactory::GetAndStartProfiler("ANotify.Create");
    const EntityRef entity = &GetOrCreateEntity(info);
    entity->AddComponentByActorType(info.actorBaseData->actorType);
    entity->RemoveComponent<PreCreateActorComponent>();
    if (IsPveBattle()) SetUpPveActor(*entity, *info.actorBaseData);

    // This event is raised twice: when the air drop is announced, and now that its box has appeared.
    if (info.actorBaseData->actorTblId == EActorType_AirDropBox) {
        RaiseEvent(BattleRoyalePreCreateEvent{.boxIndex = info.index,
                                              .position = info.posData ? PositionOf(*info.posData) : Vector3()});
    }
    return entity;
}

}  // namespace

void updateActor(const ActorInfo& info) {
    // An actor that was only announced already has an entity, but still has to be created.
    EntityRef entity = FindEntity(info.index);
    const bool exists = entity && !entity->HasComponent<PreCreateActorComponent>();
    const bool createsEntity = !exists && HasSection(info, EActorInfoParseType_Base);
    if (createsEntity && !info.actorBaseData) return;
    if (createsEntity) entity = createActor(info);

    // Check the entity each time: a listener may have removed the actor or ended the battle.
    for (const ActorSection& section : ActorSections()) {
        if (entity && HasSection(info, section.bit)) section.handle(*entity, info);
    }
    if (!entity) return;

    // The server still has the actor, so it isn't removed after a reconnect.
    if (auto* survival = entity->entitySurvivalComponent()) survival->SetSurvivalState(SurvivalState::Alive);

    if (auto* scene = GetSceneInfo(); scene && createsEntity && info.actorBaseData->actorType == EActorType_Role) {
        scene->SetCampEntityMap(info.actorBaseData->camp, *entity);
    }

    // The opening sequence waits for the first actor. Further calls have no effect.
    if (auto* opening = GetSceneComponent<InitBattleComponent>()) opening->StartInit();
}

GameEntity& GetOrCreateEntity(const ActorInfo& info) {
    GameEntity& entity = need(GetFightGame(), "battle").world().CreateEntity(static_cast<uint64_t>(info.index));
    auto& id = *entity.GetComponent<IdComponent>();
    id.Id = info.actorBaseData->id;
    id.ownIndex = info.actorBaseData->ownIndex;
    return entity;
}

Vector3 PositionOf(const ActorPositionData& data) {
    if (!data.pos) return {};
    // The server sends hundredths of a metre.
    return Vector3{static_cast<float>(data.pos->x), static_cast<float>(data.pos->y), static_cast<float>(data.pos->z)} /
           100;
}

Quaternion RotationOf(const ActorPositionData& data) {
    if (!data.dir || *data.dir == quaternion()) return {};
    // The server sends (component + 1) * 100.
    const auto part = [](int32_t sent) { return static_cast<float>(sent) / 100 - 1; };
    return {part(data.dir->x), part(data.dir->y), part(data.dir->z), part(data.dir->w)};
}

int32_t PropertyValue(int32_t type, int32_t sent) {
    // Most properties are sent in thousandths, and stored in ten-thousandths.
    const double scale = PVE2GamePlayUtils::NoScalePropertyType(type) ? BattleValues().ClientHpRatio : 10;
    return ToInt(sent * scale);
}

}  // namespace Quillory::ActorRecords
