#include "battle/ActorFacts.h"

#include "battle/BattleWorld.h"
#include "battle/GameCoreUtil.h"
#include "battle/combat/actor/ActorDataComponent.h"
#include "battle/combat/actor/StateComponent.h"
#include "battle/match/SceneComponent.h"
#include "battle/movement/ForwardComponent.h"
#include "battle/movement/TransformComponent.h"
#include "battle/weapons/WeaponZoomComponent.h"
#include "protocol/messages/Enums.h"

namespace Quillory {

bool HasState(const GameEntity& actor, State states) {
    return actor.stateComponent() && actor.stateComponent()->HaveState(states);
}

int32_t ActorTypeOf(const GameEntity& actor) {
    return actor.actorDataComponent() ? actor.actorDataComponent()->actorType : 0;
}

bool IsDead(const GameEntity& actor) {
    return HasState(actor, State::Dead);
}

int32_t CampOf(const GameEntity& actor) {
    return actor.actorDataComponent() ? actor.actorDataComponent()->Camp : -1;
}

bool HasZoomAction(const GameEntity& actor) {
    return actor.weaponZoomComponent() && actor.weaponZoomComponent()->GetZoomActionID() > 0;
}

Vector3 PositionOf(const GameEntity& actor) {
    return actor.transformComponent() ? actor.transformComponent()->GetPosition() : Vector3();
}

Vector3 MiddleOf(const GameEntity& actor) {
    return RootOf(actor) ? actor.transformComponent()->MiddleNode()->Position() : Vector3();
}

Vector3 FacingOf(const GameEntity& actor) {
    if (const auto* facing = actor.forwardComponent())
        return Quaternion::Euler(facing->GetEulerAngle()) * Vector3::Forward();
    const Transform* root = RootOf(actor);
    return root ? root->Forward() : Vector3::Forward();
}

Transform* RootOf(const GameEntity& actor) {
    return actor.transformComponent() ? actor.transformComponent()->GetRoot() : nullptr;
}

bool IsPveBattle() {
    return GameCoreUtil::GameModelId() == PbProtocol::EGameModeType_PVE;
}

Camera* MainCamera() {
    auto* scene = GameCoreUtil::OfScene<SceneComponent>();
    return scene ? scene->mainCamera() : nullptr;
}

CameraHelper* CameraRig() {
    auto* scene = GameCoreUtil::OfScene<SceneComponent>();
    return scene ? scene->cameraHelper() : nullptr;
}

}  // namespace Quillory
