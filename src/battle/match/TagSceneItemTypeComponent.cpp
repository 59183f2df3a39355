#include "battle/match/TagSceneItemTypeComponent.h"

#include "battle/BattleHelpers.h"
#include "battle/BattleWorld.h"
#include "battle/GameLayers.h"
#include "battle/GameValues.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/managers/AppParams.h"
#include "ecs/framework/CommonSystem.h"
#include "ecs/world/GameSystems.h"
#include "engine/time/Time.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "render/effects/PlayHelpers.h"

namespace Quillory {

/// Places the item's model relative to its parent. The offset in the table is in centimetres.
static void PlaceItemModel(Transform& model, const PbProtocol::PickUpItemInfosData& row) {
    const auto toVector = [](const auto& stored) {
        return stored ? Vector3(stored->x, stored->y, stored->z) : Vector3();
    };
    constexpr float kCentimetresPerMetre = 100;
    const Vector3 position = toVector(row.sceneitem_offset_Pos) / kCentimetresPerMetre;
    const Quaternion rotation = Quaternion::Euler(toVector(row.sceneitem_offset_rot));
    model.SetLocalPose(position, rotation, Vector3::One() * row.sceneitem_size);
}

void TagSceneItemTypeComponent::InitModel(Transform& root) {
    const GameEntity& owner = *GetEntity();
    const auto* actor = owner.actorDataComponent();
    if (!AppParams::OpenRender || !actor) return;
    ClearModel();

    // The first row describes how the item lies in the scene, the second what the player receives.
    pickUpItemInfosData = Tables().GetPickUpItemInfosDataByID(actor->actorTblId);
    itemInfosData = Tables().GetItemInfosDataByID(actor->actorItemId);
    if (!pickUpItemInfosData) return;
    const PbProtocol::PickUpItemInfosData& row = *pickUpItemInfosData;

    GfxNode = root.Find("GFXNode/Bottom");
    ModelNode = root.Find("AnimationNode/WeaponNode");
    if (row.sceneitem_path.empty() || !owner.renderTransformComponent()) return;
    mModel = PooledObject(row.sceneitem_path);
    if (!mModel) return;

    mModel->GetTransform().SetParent(ModelNode.Get());
    PlaceItemModel(mModel->GetTransform(), row);
    if (GfxNode) GfxNode->SetLocalScale(Vector3::One() * row.pick_gfx_size);
    PlayParticle(mModel.Get(), /*bLayer=*/false);
}

void TagSceneItemTypeComponent::ClearModel() {
    if (mModel) mModel->GetTransform().SetParent(nullptr);
    mModel = {};
    GfxNode = ModelNode = nullptr;
}

bool TagSceneItemTypeComponent::IsWeapon() const {
    return pickUpItemInfosData && pickUpItemInfosData->sceneitem_drop_type == weaponDropType;
}

int32_t TagSceneItemTypeComponent::SceneItemLv() const {
    return IsWeapon() ? pickUpItemInfosData->sceneitem_Level + 1 : 0;
}

bool TagSceneItemTypeComponent::IsEnergy(int32_t actorId) const {
    return itemInfosData && itemInfosData->item_id == actorId;
}

/// Once a second, hides items that are far from the player by moving them to a layer that isn't rendered. Only runs in
/// scenes with `trigger_visible_dis`.
class SceneItemSystem final : public CommonSystem<GameEntity>, public IFixedExecuteSystem {
public:
    SceneItemSystem() : CommonSystem(Matcher::AllOf<TagSceneItemTypeComponent>()) {}

    void FixedExecute() override {
        if (mTimer < STATS_UPDATE_TIME) {
            mTimer += Time::FixedDeltaTime();
            return;
        }
        mTimer = 0;
        const GameEntity* player = LocalPlayer();
        const auto* scene = GetSceneInfo()->sceneInfosData;
        if (player && scene && scene->trigger_visible_dis) HideFarItems(*player);
    }

private:
    /// Seconds between two checks.
    static constexpr float STATS_UPDATE_TIME = 1;

    /// Hides the items that are far away from the player, by moving them to a layer that isn't drawn. Shows all others.
    void HideFarItems(const GameEntity& player) {
        constexpr float kDefaultDistance = 30;
        const auto* row = Tables().GetGameConfigDataByName("visble_distance");
        const float visibleDis = row ? static_cast<float>(row->valueInt) : kDefaultDistance;
        const int visibleLayer = BattleLayers().SceneItemLayer_, hiddenLayer = BattleLayers().PoolItemLayer_;
        for (const GameEntity& item : GetEntities()) {
            const auto* render = item.renderTransformComponent();
            if (!render || !render->root) continue;
            const auto *from = player.transformComponent(), *to = item.transformComponent();
            const bool isFar = from && to && Distance(from->GetPosition(), to->GetPosition()) > visibleDis;
            render->root->Object().SetLayerOfTree(isFar ? hiddenLayer : visibleLayer);
        }
    }

    float mTimer = STATS_UPDATE_TIME;
};

REGISTER_ENTITY_COMPONENT(TagSceneItemTypeComponent)
REGISTER_SYSTEM(SceneItemSystem)

}  // namespace Quillory
