#pragma once

#include "assets/pools/PoolHandle.h"
#include "ecs/world/GameComponents.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class Transform;

/// Attached to items that can be picked up. Contains the item's table rows and its model.
class TagSceneItemTypeComponent final : public IComponent {
public:
    /// The item's table rows. Null until `InitModel` is called, and if the tables don't contain the item.
    const PbProtocol::ItemInfosData* itemInfosData = nullptr;
    const PbProtocol::PickUpItemInfosData* pickUpItemInfosData = nullptr;
    Ref<Transform> GfxNode;
    Ref<Transform> ModelNode;

    /// Creates the item's model below `root`.
    void InitModel(Transform& root);
    void ClearModel();
    SceneObject* modelObj() const { return mModel.Get(); }

    const PbProtocol::ItemInfosData* ItemInfosData() const { return itemInfosData; }
    bool IsWeapon() const;
    /// Returns the weapon's level, starting at 1, or 0 if the item isn't a weapon.
    int32_t SceneItemLv() const;
    bool IsEnergy(int32_t actorId) const;

    void InternalDestroy() override { ClearModel(); }

private:
    PooledObject mModel;
};

}  // namespace Quillory
