#pragma once

#include "engine/math/Curve.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

enum class VectorGraphyAnimStatus { Wait, Runing, Finished };

/// An offset that is added to one property of several figures. Animations change it within a range.
class VectorGraphDrawersData final : public Component {
public:
    std::vector<Ref<VectorGraphDrawer>> controlVecGraphDrawers;
    VectorGraphyControlType controllerType = VectorGraphyControlType::Alpha;
    float minValue = 0, maxValue = 0;
    float curValue = 0;

    FIELDS(VectorGraphDrawersData, controlVecGraphDrawers, controllerType, minValue, maxValue)

    void Init(VecGraph_AnimsType animsType);
    /// Returns how far the offset has moved through its range in the animation's direction, as a fraction; 0 if the
    /// range is empty.
    float GetControlValuePercentage(VecGraph_AnimsType animsType) const;
    void UpdateCurValue(VecGraph_AnimsType animsType, float changeValue);
    /// Sets the figure's property directly, without using the offset.
    void SetDrawerControllerValue(VectorGraphDrawer& drawer, float value) const;
    /// Copies the settings of `other`, and adds its figures to the existing ones.
    void Copy(const VectorGraphDrawersData& other);

private:
    void Push(VecGraph_AnimsType animsType) const;
};

/// Animates one property of several figures, such as their radius, by changing its offsets. An animation that opens the
/// crosshair ends after `animTime`. One that closes it has negative speeds, and only ends when it is stopped.
class VectorGraphAnim final : public Component {
public:
    VectorGraphyControlType animTpye = VectorGraphyControlType::Alpha;
    /// The offsets to animate. Their `controllerType` must be `animTpye`. The first one with a different type, and all
    /// after it, are ignored.
    std::vector<Ref<VectorGraphDrawersData>> operationGraphDatas;
    /// `animSpeedCurve` maps the offset's progress through its range to a speed. `animSpeedScaleCure` maps the elapsed
    /// fraction of `animTime` to a factor for that speed.
    Curve animSpeedCurve, animSpeedScaleCure;
    float delayTime = 0, animTime = 0;

    FIELDS(VectorGraphAnim, animTpye, operationGraphDatas, animSpeedCurve, animSpeedScaleCure, delayTime, animTime)

    void Init(VecGraph_AnimsType animsType);
    void PlayAnim() { Restart(VectorGraphyAnimStatus::Wait); }
    void StopAnim() { Restart(VectorGraphyAnimStatus::Finished); }
    VectorGraphyAnimStatus UpdateAnim(VecGraph_AnimsType animsType, float deltaTime);
    /// Copies the settings of `other`, and adds its offsets to the existing ones.
    void Copy(const VectorGraphAnim& other);

private:
    void Restart(VectorGraphyAnimStatus with);
    /// Advances the elapsed time. Returns whether the offsets must be updated in this frame.
    bool CheckStatus(float deltaTime, VecGraph_AnimsType animsType);
    void UpdateGraphChangeValue(VecGraph_AnimsType animsType, float deltaTime);
    /// Returns the change of the offset per second.
    float CalCurValue(const VectorGraphDrawersData& data, VecGraph_AnimsType animsType) const;

    VectorGraphyAnimStatus status = VectorGraphyAnimStatus::Wait;
    /// Seconds since the animation was started, including the delay.
    float elapsedTime = 0;
};

/// Animations that are played together. When played again, they continue from the current offsets.
class VectorGraphAnimsData final : public Component {
public:
    std::vector<Ref<VectorGraphAnim>> vectorGraphAnims;
    /// Whether `PlayAnim` restarts animations that are still running.
    bool bCanInterrupt = false;
    VecGraph_AnimsType animsType = VecGraph_AnimsType::ShootScatter;

    FIELDS(VectorGraphAnimsData, vectorGraphAnims, bCanInterrupt, animsType)

    void Init();
    void PlayAnim();
    void StopAnim();
    VectorGraphyAnimStatus UpdateAnim(float deltaTime);
    VectorGraphyAnimStatus GetStatus() const { return status; }
    void SetStatus(VectorGraphyAnimStatus value) { status = value; }
    /// Copies the settings of `other`, and adds its animations to the existing ones.
    void Copy(const VectorGraphAnimsData& other);

private:
    VectorGraphyAnimStatus status = VectorGraphyAnimStatus::Wait;
};

}  // namespace Quillory
