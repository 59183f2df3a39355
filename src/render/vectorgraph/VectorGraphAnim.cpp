#include "render/vectorgraph/VectorGraphAnim.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

namespace {

/// Returns whether the animation narrows the crosshair again, after shooting or moving has widened it.
bool IsShrink(VecGraph_AnimsType animsType) {
    return animsType == VecGraph_AnimsType::ShootShrink || animsType == VecGraph_AnimsType::MoveShrink;
}

/// Takes `more` by value, because both may be the same list.
template <class T>
void AppendAll(std::vector<T>& list, std::vector<T> more) {
    list.insert(list.end(), more.begin(), more.end());
}

}  // namespace

void VectorGraphDrawersData::Init(VecGraph_AnimsType animsType) {
    curValue = 0;
    Push(animsType);
}

float VectorGraphDrawersData::GetControlValuePercentage(VecGraph_AnimsType animsType) const {
    if (maxValue == minValue) return 0;
    const float covered = IsShrink(animsType) ? maxValue - curValue : curValue - minValue;
    return covered / (maxValue - minValue);
}

void VectorGraphDrawersData::UpdateCurValue(VecGraph_AnimsType animsType, float changeValue) {
    curValue = std::min(std::max(curValue + changeValue, minValue), maxValue);
    Push(animsType);
}

void VectorGraphDrawersData::Push(VecGraph_AnimsType animsType) const {
    for (const auto& drawer : controlVecGraphDrawers) {
        if (drawer) drawer->SetAnimChangeValue(animsType, controllerType, curValue);
    }
}

void VectorGraphDrawersData::SetDrawerControllerValue(VectorGraphDrawer& drawer, float value) const {
    drawer.SetValueByType(controllerType, value);
}

void VectorGraphDrawersData::Copy(const VectorGraphDrawersData& other) {
    controllerType = other.controllerType;
    minValue = other.minValue;
    maxValue = other.maxValue;
    AppendAll(controlVecGraphDrawers, other.controlVecGraphDrawers);
}

void VectorGraphAnim::Init(VecGraph_AnimsType animsType) {
    Restart(VectorGraphyAnimStatus::Wait);
    for (const auto& data : operationGraphDatas) {
        if (data) data->Init(animsType);
    }
}

void VectorGraphAnim::Restart(VectorGraphyAnimStatus with) {
    status = with;
    elapsedTime = 0;
}

VectorGraphyAnimStatus VectorGraphAnim::UpdateAnim(VecGraph_AnimsType animsType, float deltaTime) {
    if (CheckStatus(deltaTime, animsType)) UpdateGraphChangeValue(animsType, deltaTime);
    return status;
}

bool VectorGraphAnim::CheckStatus(float deltaTime, VecGraph_AnimsType animsType) {
    if (status == VectorGraphyAnimStatus::Finished) return false;
    if (status == VectorGraphyAnimStatus::Wait) {
        if (elapsedTime >= delayTime) status = VectorGraphyAnimStatus::Runing;
    } else {
        // An animation that narrows the crosshair only ends when `StopAnim` is called from outside. Until then, it
        // keeps moving the figures back to their original shape.
        const bool isOver = elapsedTime - delayTime >= animTime && !IsShrink(animsType);
        if (isOver) {
            StopAnim();
            return false;
        }
    }
    elapsedTime += deltaTime;
    return status == VectorGraphyAnimStatus::Runing;
}

void VectorGraphAnim::UpdateGraphChangeValue(VecGraph_AnimsType animsType, float deltaTime) {
    for (const auto& data : operationGraphDatas) {
        if (!data) continue;
        if (data->controllerType != animTpye) return;
        data->UpdateCurValue(animsType, CalCurValue(*data, animsType) * deltaTime);
    }
}

float VectorGraphAnim::CalCurValue(const VectorGraphDrawersData& data, VecGraph_AnimsType animsType) const {
    const float curSpeed = animSpeedCurve.Evaluate(data.GetControlValuePercentage(animsType));
    return curSpeed * animSpeedScaleCure.Evaluate(animTime > 0 ? elapsedTime / animTime : 1);
}

void VectorGraphAnim::Copy(const VectorGraphAnim& other) {
    delayTime = other.delayTime;
    animTime = other.animTime;
    animSpeedCurve = other.animSpeedCurve;
    animSpeedScaleCure = other.animSpeedScaleCure;
    animTpye = other.animTpye;
    AppendAll(operationGraphDatas, other.operationGraphDatas);
}

void VectorGraphAnimsData::Init() {
    for (const auto& anim : vectorGraphAnims) {
        if (anim) anim->Init(animsType);
    }
}

void VectorGraphAnimsData::PlayAnim() {
    if (status == VectorGraphyAnimStatus::Runing && !bCanInterrupt) return;
    status = VectorGraphyAnimStatus::Runing;
    for (const auto& anim : vectorGraphAnims) {
        if (anim) anim->PlayAnim();
    }
}

void VectorGraphAnimsData::StopAnim() {
    for (const auto& anim : vectorGraphAnims) {
        if (anim) anim->StopAnim();
    }
    status = VectorGraphyAnimStatus::Wait;
}

VectorGraphyAnimStatus VectorGraphAnimsData::UpdateAnim(float deltaTime) {
    if (status != VectorGraphyAnimStatus::Runing) return status;
    bool finished = true;
    for (const auto& anim : vectorGraphAnims) {
        if (anim && anim->UpdateAnim(animsType, deltaTime) != VectorGraphyAnimStatus::Finished) finished = false;
    }
    if (finished) status = VectorGraphyAnimStatus::Finished;
    return status;
}

void VectorGraphAnimsData::Copy(const VectorGraphAnimsData& other) {
    bCanInterrupt = other.bCanInterrupt;
    animsType = other.animsType;
    AppendAll(vectorGraphAnims, other.vectorGraphAnims);
}

REGISTER_COMPONENT(VectorGraphDrawersData)
REGISTER_COMPONENT(VectorGraphAnim)
REGISTER_COMPONENT(VectorGraphAnimsData)

}  // namespace Quillory
