#include "battle/combat/pickups/PickUpItemComponent.h"

#include "battle/BattleWorld.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/events/PickUpEvents.h"
#include "battle/match/SceneComponent.h"
#include "core/events/RaiseEvent.h"
#include "engine/base/Runtime.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/TableValues.h"
#include "render/effects/PlayHelpers.h"
#include "render/vectorgraph/VectorGraphOperation.h"

namespace Quillory {

namespace {

constexpr float kDefaultPickTime = 5;

/// The arc that shows how much of the pick-up is complete. It isn't destroyed after a battle, and is reused in the next
/// one.
struct PickUpSlider {
    Ref<VectorGraphDrawer> arc;
};

/// Creates the yellow arc that shows the progress of a pick-up.
VectorGraphDrawer& MakePickUpArc() {
    SceneObject& object = SceneObject::Create("TmpWeaponSliderDrawer");
    auto& arc = object.AddComponent<VectorGraphDrawer>();
    arc.drawerType = DrawerType::Scene;
    arc.type = VectorGraphyType::Arc;
    arc.radius = 40;
    arc.thickness = 15;
    arc.graphColor = {1, 0.92f, 0.016f, 1};
    arc.offset.z = -0.2f;
    object.AddComponent<VectorGraphOperation>().vectorGraphDrawers.emplace_back(&arc);
    return arc;
}

const PbProtocol::PickUpItemInfosData* PickUpRowOf(const GameEntity* item) {
    const auto* data = item ? item->actorDataComponent() : nullptr;
    return data ? Tables().GetPickUpItemInfosDataByID(data->actorTblId) : nullptr;
}

}  // namespace

void PickUpItemComponent::RestartTimer() {
    elapsedTime = Time::RealtimeSinceStartup();
}

float PickUpItemComponent::SecondsPassed() const {
    return static_cast<float>(Time::RealtimeSinceStartup() - elapsedTime);
}

void PickUpItemComponent::OnCanclePickUpItem(int32_t item) {
    const auto first = std::ranges::find(_pickUpList, item);
    if (first != _pickUpList.end()) _pickUpList.erase(first);
}

void PickUpItemComponent::SetTargetIndex(int32_t item) {
    _targetIndex = item;
    const bool hasTarget = item > 0;
    if (!hasTarget) return DrawSlider(0);
    const auto* row = PickUpRowOf(FindEntity(item));
    pickUpTime = row ? row->pick_time : kDefaultPickTime;
}

void PickUpItemComponent::OnPickUpRes(int32_t item, bool result) {
    if (!result) SetTargetIndex(0);
    RestartTimer();
    RaiseEvent(PartsOnPickEvent{.itemIndex = item, .isPicking = result});
}

void PickUpItemComponent::AllocatedGfx(int32_t item) {
    const GameEntity* entity = FindEntity(item);
    const auto* row = PickUpRowOf(entity);
    if (!row || row->pick_gfx.empty()) return;
    Transform* root = entity->renderTransformComponent() ? entity->renderTransformComponent()->GetRoot() : nullptr;

    // The effect of the previous item can be reused if it is the same effect.
    const bool canReuse = root && _pickUpGfx && _pickUpGfx.Path() == row->pick_gfx;
    if (!canReuse) DeallocatedGfx();
    if (!root) return;
    if (!_pickUpGfx) _pickUpGfx = PooledObject(row->pick_gfx);
    if (!_pickUpGfx) return;

    _pickUpGfx->GetTransform().SetParent(root, /*keepWorld=*/false);
    _pickUpGfx->GetTransform().SetLocalPose({}, {}, Vector3::One());
    PlayParticle(_pickUpGfx.Get(), /*bLayer=*/true);
}

void PickUpItemComponent::DeallocatedGfx() {
    if (_pickUpGfx) _pickUpGfx->GetTransform().SetParent(nullptr, /*keepWorld=*/false);
    _pickUpGfx = {};
}

VectorGraphDrawer* PickUpItemComponent::Slider() {
    if (mSlider || !GetEntity()->isLocalPlayer()) return mSlider.Get();
    // There is only one arc in the game. If a previous battle has created it, use it again.
    Ref<VectorGraphDrawer>& arc = Runtime::State<PickUpSlider>().arc;
    if (!arc) arc = &MakePickUpArc();

    auto* scene = GetSceneComponent<SceneComponent>();
    auto& graph = *arc->GetComponent<VectorGraphOperation>();
    graph.Init(scene && scene->mainCamera() ? scene->mainCamera() : Camera::Main());
    graph.SetVectorGraphActive(true);
    mSlider = arc;
    return mSlider.Get();
}

void PickUpItemComponent::DrawSlider(float angle) {
    if (auto* arc = Slider()) arc->selfEular = angle;
}

void PickUpItemComponent::SetDrawerTargetTransform(Transform* target) {
    if (auto* arc = Slider()) arc->SetTarget(target);
}

void PickUpItemComponent::InternalDestroy() {
    DeallocatedGfx();
    if (!mSlider) return;
    mSlider->selfEular = 0;
    auto& graph = *mSlider->GetComponent<VectorGraphOperation>();
    graph.SetVectorGraphActive(false);
    graph.UnInit();
}

REGISTER_ENTITY_COMPONENT(PickUpItemComponent)

}  // namespace Quillory
