#pragma once

#include <vector>

#include "assets/pools/Loan.h"
#include "ecs/world/GameEntity.h"

namespace Quillory {

class Transform;
class VectorGraphDrawer;

/// The items at which a player of this client stands, and the one that he is picking up. Items are entity indices.
class PickUpItemComponent final : public IComponent {
public:
    /// Seconds that the target takes, and the real time at which the pick began.
    float pickUpTime = 5;
    double elapsedTime = 0;

    /// An item can be listed twice; a removal takes out its first entry.
    void OnPickUpItem(int32_t item) { _pickUpList.push_back(item); }
    void OnCanclePickUpItem(int32_t item);
    void OnItemDestroy(int32_t item) { OnCanclePickUpItem(item); }
    const std::vector<int32_t>& GetPickUpItemList() const { return _pickUpList; }

    /// The item that is being picked up; 0 for none.
    int32_t TargetIndex() const { return _targetIndex; }
    void SetTargetIndex(int32_t item);
    /// Takes the server's answer. After a success the target stays until its entity goes.
    void OnPickUpRes(int32_t item, bool result);

    /// Shows the effect of the item's row on it, in place of the one before.
    void AllocatedGfx(int32_t item);
    void DeallocatedGfx();

    /// Draws the arc around the target, in degrees. Only the local player has one.
    void DrawSlider(float angle);
    void SetDrawerTargetTransform(Transform* target);

    void InternalDestroy() override;

private:
    VectorGraphDrawer* Slider();

    std::vector<int32_t> _pickUpList;
    int32_t _targetIndex = 0;
    LentObject _pickUpGfx;
    Ref<VectorGraphDrawer> mSlider;
};

}  // namespace Quillory
