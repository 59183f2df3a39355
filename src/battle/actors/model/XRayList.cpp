/*
 * Both functions check `IsEnemy` at the time of the call, so remove a renderer while its entity
 * still has its actor data and still counts as an enemy.
 */
#include "battle/actors/model/XRayList.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "render/cameras/XRayRendererCollecion.h"

namespace Quillory {

void AddRenderToXRayList(const GameEntity& entity, Renderer& renderer) {
    const auto* actor = entity.actorDataComponent();
    if (actor && actor->IsEnemy) XRayRendererCollecion::AddToRenderList(&renderer);
}

void RemoveRenderFromXRayList(const GameEntity& entity, Renderer& renderer) {
    const auto* actor = entity.actorDataComponent();
    if (actor && actor->IsEnemy) XRayRendererCollecion::RemoveFromRenderList(&renderer);
}

}  // namespace Quillory
