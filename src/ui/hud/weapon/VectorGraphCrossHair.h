#pragma once

#include "render/vectorgraph/VectorGraphAnim.h"
#include "render/vectorgraph/VectorGraphOperation.h"
#include "ui/hud/weapon/HitMarks.h"

namespace Quillory {

/// A crosshair that widens while the player shoots or moves. Must be updated even while hidden, because its radius
/// determines the weapon's spread.
class VectorGraphCrossHair final : public HitMarks {
public:
    /// Indices of the animation groups in `vectorGraphAnimsDatas`.
    enum Group { kShootOpen, kShootClose, kMoveOpen, kMoveClose };

    std::vector<Ref<VectorGraphAnimsData>> vectorGraphAnimsDatas;
    Ref<VectorGraphDrawer> mainCrossHair;
    Ref<VectorGraphOperation> vectorGraphOperation;

    FIELDS_AND_BASE(VectorGraphCrossHair, HitMarks, vectorGraphAnimsDatas, mainCrossHair, vectorGraphOperation)

    void Init(Camera* camera);
    void UnInit();
    void SetVectorGraphActive(bool isActive);

    // If there is no animation group with this index, nothing is played, and the group counts as stopped.
    void PlayAnim(int index);
    void StopAnim(int index);
    void StopAll();
    bool IsAnimStop(int index) const;

    void HnadleShooting(bool isShooting);
    void HandleMoving(bool isMoving);
    void UpdateCrossHair(float deltaTime);
    float GetCurRadius(float distanceRatio) const;
    void ChangeCrossHairColor(const Color& color);
};

}  // namespace Quillory
