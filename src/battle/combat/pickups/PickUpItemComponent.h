#pragma once

#include <vector>

#include "assets/pools/PoolHandle.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

class Transform;
class VectorGraphDrawer;

/// Indices of the items within reach of the local player or a bot, and of the item being picked up.
class PickUpItemComponent final : public IComponent {
public:
    /// Seconds needed to pick up the current item.
    float pickUpTime = 5;
    /// Real time at which the pick-up started.
    double elapsedTime = 0;

    void RestartTimer();
    /// Returns the time since the last call of `RestartTimer`.
    float SecondsPassed() const;

    /// Adds an item to the items within reach. The list can contain the same item several times. `OnCanclePickUpItem`
    /// and `OnItemDestroy` remove only one of these entries.
    void OnPickUpItem(int32_t item) { _pickUpList.push_back(item); }
    void OnCanclePickUpItem(int32_t item);
    void OnItemDestroy(int32_t item) { OnCanclePickUpItem(item); }
    const std::vector<int32_t>& GetPickUpItemList() const { return _pickUpList; }

    /// Returns the index of the item being picked up; 0 if there is none.
    int32_t TargetIndex() const { return _targetIndex; }
    void SetTargetIndex(int32_t item);
    /// Handles the server's response to the player's attempt to pick up an item. After a success, the item remains the
    /// target until its entity is removed.
    void OnPickUpRes(int32_t item, bool result);

    /// Shows the effect for picking up the item. If the effect of another item is still visible, removes it first.
    void AllocatedGfx(int32_t item);
    void DeallocatedGfx();

    /// An arc around the item shows the progress of the pick-up. Sets the angle of this arc in degrees. Only works for
    /// the local player.
    void DrawSlider(float angle);
    void SetDrawerTargetTransform(Transform* target);

    void InternalDestroy() override;

private:
    /// Returns the arc that shows the progress. Creates it if necessary. Null if the entity isn't the local player.
    VectorGraphDrawer* Slider();

    std::vector<int32_t> _pickUpList;
    int32_t _targetIndex = 0;
    PooledObject _pickUpGfx;
    Ref<VectorGraphDrawer> mSlider;
};

}  // namespace Quillory
