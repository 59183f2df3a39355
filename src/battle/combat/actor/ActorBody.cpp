/*
 * Passes the model path from an actor's table row to its transform. Without a transform component,
 * the path isn't used.
 */
#include "battle/combat/actor/ActorBody.h"

#include "battle/movement/TransformComponent.h"
#include "engine/base/NotBuiltYet.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

void CreateEntityModel(GameEntity& entity, const PbProtocol::ActorInfosData& row, int32_t) {
    if (auto* transform = entity.transformComponent()) transform->SetTransform(row.model_path);
    NotBuiltYet("CreateEntityModel");
}

}  // namespace Quillory
