#pragma once

#include "ui/framework/tweens/CCTweener.h"

namespace Quillory {

/// Fades the canvas group on this object.
class CCTweenAlpha final : public CCTweener {
public:
    void StartValue() override;

    float StartAlpha = 0, EndAlpha = 0;
    float durtion = 1;

    FIELDS_AND_BASE(CCTweenAlpha, CCTweener, StartAlpha, EndAlpha, durtion)

private:
    std::shared_ptr<CCAction> StartMovement(bool backwards) override;
};

/// Moves this object between two world positions or, if `isUI` is true, two anchored positions.
class CCTweenPosition final : public CCTweener {
public:
    void StartValue() override;

    Vector3 FormPosition, ToPosition;
    float MoveTime = 1;
    bool isUI = false;

    FIELDS_AND_BASE(CCTweenPosition, CCTweener, FormPosition, ToPosition, MoveTime, isUI)

private:
    std::shared_ptr<CCAction> StartMovement(bool backwards) override;
};

class CCTweenScale final : public CCTweener {
public:
    void StartValue() override { FormScale = ToScale = Scale(); }
    Vector3 Scale() const { return GetTransform().LocalScale(); }
    /// Scales the object once. The scale factor applies to x and y; the z scale is set to 0.
    void PlayForwardByLua(float from, float to, OwnedDelegate<void()> funcCB = {});

    Vector3 FormScale, ToScale;
    float ScaleTime = 1;

    FIELDS_AND_BASE(CCTweenScale, CCTweener, FormScale, ToScale, ScaleTime)

private:
    std::shared_ptr<CCAction> StartMovement(bool backwards) override;
    bool ReversesEachTime() const override { return true; }
};

/// Moves this object along a curve.
class CCTweenBezier final : public CCTweener {
public:
    void StartValue() override;
    void AddPosition(int x, int y) { V2Pos.push_back({static_cast<float>(x), static_cast<float>(y)}); }
    void RemoveAllPosition();
    /// Moves the object once along `V2Pos`.
    void PlayForwardByLua(float duration, OwnedDelegate<void()> callback = {});

    /// The curve's control points as world positions. Only used if `isV2` is false.
    std::vector<Vector3> V3Pos;
    /// The curve's control points as anchored positions. Only used if `isV2` is true.
    std::vector<Vector2> V2Pos;
    /// If `usingPos` is false, the control points are the positions that these transforms have when the component is
    /// created.
    std::vector<Ref<Transform>> T3Pos;
    bool usingPos = false;
    bool isV2 = true;
    float Duration = 0.5f;

    FIELDS_AND_BASE(CCTweenBezier, CCTweener, V3Pos, V2Pos, T3Pos, usingPos, isV2, Duration)

private:
    void Awake() override;
    std::shared_ptr<CCAction> StartMovement(bool backwards) override;
    bool NextDirection(bool backwards) const override;
};

/// Counts up or down on this object's label. Plays only once in its lifetime, regardless of its style.
class CCTweenNumber final : public CCTweener {
public:
    void PlayForward() override { StartMovement(/*backwards=*/false); }
    void PlayReverse() override { StartMovement(/*backwards=*/true); }
    void SetPerStepAction(OwnedDelegate<void()> action) { perStepFunction = std::move(action); }
    /// Calls `action` if a per-step function is set. The per-step function itself is never called.
    void DoPerStepAction(const OwnedDelegate<void()>& action) const;

    int startNumber = 0, endNumber = 0;
    float duration = 0.5f;

    FIELDS_AND_BASE(CCTweenNumber, CCTweener, startNumber, endNumber, duration)

private:
    std::shared_ptr<CCAction> StartMovement(bool) override;
    void OnDestroy() override;

    std::shared_ptr<CCAction> curAction;
    OwnedDelegate<void()> perStepFunction;
};

}  // namespace Quillory
