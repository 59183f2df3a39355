#include "battle/actors/life/SceneResetActorNotifyEvent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/actors/life/ActorRecords.h"
#include "battle/actors/life/InitialPositionComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/input/InputStateComponent.h"
#include "battle/weapons/InitialWeaponComponent.h"
#include "engine/base/Debug.h"
#include "protocol/codec/MessageType.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

void SceneResetActorNotifyEvent::Handle(const Message* message) {
    const GameEntity* player = LocalPlayer();
    if (!message || !player || static_cast<uint64_t>(message->playerIndex) != player->Index()) return;
    const auto* input = player->inputStateComponent();
    const auto* weapon = player->initialWeaponComponent();
    const SceneInfoComponent* scene = GetSceneInfo();
    if (!input || !weapon || !scene) return;

    // Only log what the player was doing when the server reset them. Nothing is reset on this client.
    const EnumMember* action = SchemaOf(input->ActiveActionID).Find(input->ActiveActionID);
    Debug::LogError(
        "[ActorReset]Reset ActorNotifyEvent  weaponSkinId:{0} weaponStarLv: {1} skillId: {2} SceneId: {3} "
        "ActiveActionID: {4}",
        weapon->GetSkinId(), weapon->GetStarLv(), weapon->GetSkillID(), scene->sceneId, action ? action->name : "");
}

void SceneResetActorNotifyEvent::handleProperty(const GameEntity& entity,
                                                const PbProtocol::ActorPropertyData& property) {
    const int32_t type = property.propertyType;
    auto* actor = entity.actorDataComponent();
    if (!actor || type != PbProtocol::PROPERTY_DATA_TYPE_SPEED) return;
    actor->UpdateNowProperty(type, ActorRecords::PropertyValue(type, property.now));
    actor->UpdateMaxProperty(type, ActorRecords::PropertyValue(type, property.maxValue));
}

void SceneResetActorNotifyEvent::handlePosition(const GameEntity& entity,
                                                const PbProtocol::ActorPositionData& posData) {
    if (auto* placement = entity.initialPositionComponent()) placement->SetPositionAndRotation(posData);
}

REGISTER_NOTIFY_EVENT(SceneResetActorNotifyEvent)

}  // namespace Quillory
