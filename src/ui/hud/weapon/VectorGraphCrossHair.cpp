#include "ui/hud/weapon/VectorGraphCrossHair.h"

#include "engine/scene/ComponentClass.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory {

void VectorGraphCrossHair::Init(Camera* camera) {
    for (const auto& group : vectorGraphAnimsDatas) {
        if (group) group->Init();
    }
    if (vectorGraphOperation) vectorGraphOperation->Init(camera);
}

void VectorGraphCrossHair::UnInit() {
    attacks.clear();
    if (vectorGraphOperation) vectorGraphOperation->UnInit();
}

void VectorGraphCrossHair::SetVectorGraphActive(bool isActive) {
    if (vectorGraphOperation) vectorGraphOperation->SetVectorGraphActive(isActive);
}

void VectorGraphCrossHair::PlayAnim(int index) {
    if (const auto group = HudUtil::At(vectorGraphAnimsDatas, index)) group->PlayAnim();
}

void VectorGraphCrossHair::StopAnim(int index) {
    if (const auto group = HudUtil::At(vectorGraphAnimsDatas, index)) group->StopAnim();
}

void VectorGraphCrossHair::StopAll() {
    for (int i = 0; i < std::ssize(vectorGraphAnimsDatas); ++i) StopAnim(i);
}

bool VectorGraphCrossHair::IsAnimStop(int index) const {
    const auto group = HudUtil::At(vectorGraphAnimsDatas, index);
    return !group || group->GetStatus() != VectorGraphyAnimStatus::Runing;
}

void VectorGraphCrossHair::HnadleShooting(bool isShooting) {
    if (isShooting) {
        StopAnim(kShootClose);
        PlayAnim(kShootOpen);
    } else if (IsAnimStop(kShootOpen)) {
        PlayAnim(kShootClose);
    }
    // If the crosshair is still widening, `UpdateCrossHair` narrows it afterwards.
}

void VectorGraphCrossHair::HandleMoving(bool isMoving) {
    StopAnim(isMoving ? kMoveClose : kMoveOpen);
    PlayAnim(isMoving ? kMoveOpen : kMoveClose);
}

// Called every frame. Continues the animations that widen and narrow the crosshair.
void VectorGraphCrossHair::UpdateCrossHair(float deltaTime) {
    UpdateHit();
    for (int i = 0; i < std::ssize(vectorGraphAnimsDatas); ++i) {
        const auto& group = vectorGraphAnimsDatas[i];
        if (!group || group->UpdateAnim(deltaTime) != VectorGraphyAnimStatus::Finished) continue;
        group->SetStatus(VectorGraphyAnimStatus::Wait);
        // After a shot, the crosshair narrows again. While the player moves, it stays wide: the animation continues
        // from the current width, up to the maximum, until `HandleMoving` stops it.
        if (i == kShootOpen) PlayAnim(kShootClose);
        if (i == kMoveOpen) PlayAnim(kMoveOpen);
    }
    if (vectorGraphOperation) vectorGraphOperation->UpdateCrossHairDrawer();
}

float VectorGraphCrossHair::GetCurRadius(float distanceRatio) const {
    return mainCrossHair ? mainCrossHair->GetCurRadiusByDistanceRatio(distanceRatio) : 1;
}

void VectorGraphCrossHair::ChangeCrossHairColor(const Color& color) {
    if (vectorGraphOperation) vectorGraphOperation->ChangeDrawerColor(color);
}

REGISTER_COMPONENT(VectorGraphCrossHair)

}  // namespace Quillory
