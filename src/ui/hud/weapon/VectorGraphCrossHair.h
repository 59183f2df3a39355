#pragma once

#include "render/vectorgraph/VectorGraphAnim.h"
#include "render/vectorgraph/VectorGraphOperation.h"
#include "ui/hud/weapon/HitMarks.h"

namespace Quillory {

/// A cross-hair that opens while the player shoots or moves. Its radius is the weapon's spread, so it runs also while
/// it is hidden.
class VectorGraphCrossHair final : public HitMarks {
public:
    /// The places of the groups of animations in `vectorGraphAnimsDatas`.
    enum Group { kShootOpen, kShootClose, kMoveOpen, kMoveClose };

    std::vector<Ref<VectorGraphAnimsData>> vectorGraphAnimsDatas;
    Ref<VectorGraphDrawer> mainCrossHair;
    Ref<VectorGraphOperation> vectorGraphOperation;

    FIELDS_AND_BASE(VectorGraphCrossHair, HitMarks, vectorGraphAnimsDatas, mainCrossHair, vectorGraphOperation)

    void Init(Camera* camera);
    void UnInit();
    void SetVectorGraphActive(bool isActive);

    /// A group that is not there counts as stopped, and does not play.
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
