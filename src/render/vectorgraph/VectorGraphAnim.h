#pragma once

#include "engine/math/Curve.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

enum class VectorGraphyAnimStatus { Wait, Runing, Finished };

/// An offset within a range, and the figures that it moves.
class VectorGraphDrawersData final : public Component {
public:
    std::vector<Ref<VectorGraphDrawer>> controlVecGraphDrawers;
    VectorGraphyControlType controllerType = VectorGraphyControlType::Alpha;
    float minValue = 0, maxValue = 0;
    float curValue = 0;

    FIELDS(VectorGraphDrawersData, controlVecGraphDrawers, controllerType, minValue, maxValue)

    void Init(VecGraph_AnimsType animsType);
    /// How far the offset has come in the direction of such an animation, 0 to 1; 0 in a range without length.
    float GetControlValuePercentage(VecGraph_AnimsType animsType) const;
    void UpdateCurValue(VecGraph_AnimsType animsType, float changeValue);
    /// Sets the figure's own number, past the offsets.
    void SetDrawerControllerValue(VectorGraphDrawer& drawer, float value) const;
    /// Adds the other's figures to its own.
    void Copy(const VectorGraphDrawersData& other);

private:
    void Push(VecGraph_AnimsType animsType) const;
};

/// Moves offsets of one kind. An opening ends after `animTime`; a closing has negative speeds and never ends by itself.
class VectorGraphAnim final : public Component {
public:
    VectorGraphyControlType animTpye = VectorGraphyControlType::Alpha;
    /// The offsets that it moves. Those from the first one of another kind on are left alone.
    std::vector<Ref<VectorGraphDrawersData>> operationGraphDatas;
    /// The speed by the way through the range, and a factor by the part of `animTime` that has passed.
    Curve animSpeedCurve, animSpeedScaleCure;
    float delayTime = 0, animTime = 0;

    FIELDS(VectorGraphAnim, animTpye, operationGraphDatas, animSpeedCurve, animSpeedScaleCure, delayTime, animTime)

    void Init(VecGraph_AnimsType animsType);
    void PlayAnim() { Restart(VectorGraphyAnimStatus::Wait); }
    void StopAnim() { Restart(VectorGraphyAnimStatus::Finished); }
    VectorGraphyAnimStatus UpdateAnim(VecGraph_AnimsType animsType, float deltaTime);
    /// Adds the other's offsets to its own.
    void Copy(const VectorGraphAnim& other);

private:
    void Restart(VectorGraphyAnimStatus with);
    /// Whether the offsets move in this frame.
    bool CheckStatus(float deltaTime, VecGraph_AnimsType animsType);
    void UpdateGraphChangeValue(VecGraph_AnimsType animsType, float deltaTime);
    /// The change of the offset in a second.
    float CalCurValue(const VectorGraphDrawersData& data, VecGraph_AnimsType animsType) const;

    VectorGraphyAnimStatus status = VectorGraphyAnimStatus::Wait;
    /// Seconds since the play began, with the delay.
    float elapsedTime = 0;
};

/// Animations that play together. A new play goes on from where the offsets are.
class VectorGraphAnimsData final : public Component {
public:
    std::vector<Ref<VectorGraphAnim>> vectorGraphAnims;
    /// Whether a play starts a running group anew.
    bool bCanInterrupt = false;
    VecGraph_AnimsType animsType = VecGraph_AnimsType::ShootScatter;

    FIELDS(VectorGraphAnimsData, vectorGraphAnims, bCanInterrupt, animsType)

    void Init();
    void PlayAnim();
    void StopAnim();
    VectorGraphyAnimStatus UpdateAnim(float deltaTime);
    VectorGraphyAnimStatus GetStatus() const { return status; }
    void SetStatus(VectorGraphyAnimStatus value) { status = value; }
    /// Adds the other's animations to its own.
    void Copy(const VectorGraphAnimsData& other);

private:
    VectorGraphyAnimStatus status = VectorGraphyAnimStatus::Wait;
};

}  // namespace Quillory
