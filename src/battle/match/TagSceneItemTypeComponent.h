#pragma once

#include "assets/pools/Loan.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class Transform;

/// On what lies in the scene to be picked up: its rows and its model.
class TagSceneItemTypeComponent final : public IComponent {
public:
    /// The item's rows; none before `InitModel`, and where the tables have none.
    const PbProtocol::ItemInfosData* itemInfosData = nullptr;
    const PbProtocol::PickUpItemInfosData* pickUpItemInfosData = nullptr;
    Ref<Transform> GfxNode;
    Ref<Transform> ModelNode;

    /// Puts the item's model below its render root.
    void InitModel(Transform& root);
    void ClearModel();
    SceneObject* modelObj() const { return mModel.Get(); }

    const PbProtocol::ItemInfosData* ItemInfosData() const { return itemInfosData; }
    bool IsWeapon() const;
    /// The weapon's level, counted from 1; 0 for what is no weapon.
    int32_t SceneItemLv() const;
    bool IsEnergy(int32_t actorId) const;

    void InternalDestroy() override { ClearModel(); }

private:
    LentObject mModel;
};

}  // namespace Quillory
