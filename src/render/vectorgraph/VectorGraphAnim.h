#pragma once

#include "engine/math/Curve.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

enum class VectorGraphyAnimStatus { Wait, Runing, Finished };

/// Holds an offset, `curValue`, which is added to one property of several figures, such as their radius. Animations
/// change the offset between `minValue` and `maxValue`.
class VectorGraphDrawersData final : public Component {
public:
    std::vector<Ref<VectorGraphDrawer>> controlVecGraphDrawers;
    VectorGraphyControlType controllerType = VectorGraphyControlType::Alpha;
    float minValue = 0, maxValue = 0;
    float curValue = 0;

    FIELDS(VectorGraphDrawersData, controlVecGraphDrawers, controllerType, minValue, maxValue)

    void Init(VecGraph_AnimsType animsType);
    /// Returns the animation's progress as a fraction: 0 if `curValue` is at the limit where the animation starts, 1 if
    /// it has reached the other limit. Also returns 0 if both limits are equal.
    float GetControlValuePercentage(VecGraph_AnimsType animsType) const;
    void UpdateCurValue(VecGraph_AnimsType animsType, float changeValue);
    /// Sets the figure's property `controllerType` to `value`, without adding `curValue`.
    void SetDrawerControllerValue(VectorGraphDrawer& drawer, float value) const;
    /// Copies the settings of `other`, and appends its figures to the list of figures.
    void Copy(const VectorGraphDrawersData& other);

private:
    /// Passes `curValue` to the figures.
    void Push(VecGraph_AnimsType animsType) const;
};

/// Animates one property of the figures that form a crosshair, such as their radius. An animation that widens the
/// crosshair ends after `animTime`. One that narrows it again has negative speeds, and only ends when it is stopped.
class VectorGraphAnim final : public Component {
public:
    VectorGraphyControlType animTpye = VectorGraphyControlType::Alpha;
    /// The offsets that this animation changes, with the figures to which they apply. Their `controllerType` must be
    /// `animTpye`. The first entry with a different type, and all after it, are ignored.
    std::vector<Ref<VectorGraphDrawersData>> operationGraphDatas;
    /// `animSpeedCurve` maps the animation's progress (see `GetControlValuePercentage`) to a speed.
    /// `animSpeedScaleCure` maps the elapsed fraction of `animTime` to a factor for that speed.
    Curve animSpeedCurve, animSpeedScaleCure;
    float delayTime = 0, animTime = 0;

    FIELDS(VectorGraphAnim, animTpye, operationGraphDatas, animSpeedCurve, animSpeedScaleCure, delayTime, animTime)

    void Init(VecGraph_AnimsType animsType);
    void PlayAnim() { Restart(VectorGraphyAnimStatus::Wait); }
    void StopAnim() { Restart(VectorGraphyAnimStatus::Finished); }
    VectorGraphyAnimStatus UpdateAnim(VecGraph_AnimsType animsType, float deltaTime);
    /// Copies the settings of `other`, and appends its `operationGraphDatas` to the existing list.
    void Copy(const VectorGraphAnim& other);

private:
    void Restart(VectorGraphyAnimStatus with);
    /// Advances the elapsed time. Returns whether the animation is running. If it is, the figures must be updated.
    bool CheckStatus(float deltaTime, VecGraph_AnimsType animsType);
    void UpdateGraphChangeValue(VecGraph_AnimsType animsType, float deltaTime);
    /// Returns the current speed of the animation: how much `data.curValue` changes per second.
    float CalCurValue(const VectorGraphDrawersData& data, VecGraph_AnimsType animsType) const;

    VectorGraphyAnimStatus status = VectorGraphyAnimStatus::Wait;
    /// Seconds since the animation was started, including the delay.
    float elapsedTime = 0;
};

/// Animations of a crosshair that are played together, such as all animations for a shot. When played again, they
/// continue from the crosshair's current shape.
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
    /// Copies the settings of `other`, and appends its animations to the existing list.
    void Copy(const VectorGraphAnimsData& other);

private:
    VectorGraphyAnimStatus status = VectorGraphyAnimStatus::Wait;
};

}  // namespace Quillory
