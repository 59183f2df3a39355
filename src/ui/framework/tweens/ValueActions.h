#pragma once

#include "engine/math/Color.h"
#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// Interpolates a property of its target linearly from start to end.
template <class Action, class Value>
class CCInterpolation : public CCAction {
public:
    static std::shared_ptr<Action> Create(const Value& start, const Value& end, float time) {
        auto action = std::make_shared<Action>();
        action->mStart = start;
        action->mEnd = end;
        action->mDuration = time;
        return action;
    }

private:
    virtual void Write(const Value& value) = 0;

    void StartRun() final { Write(mStart); }
    void OnUpdate(float ratio) final { Write(mStart + (mEnd - mStart) * ratio); }
    void EndRun() final { Write(mEnd); }

    Value mStart{}, mEnd{};
};

/// Changes the world position of the target.
class CCMove final : public CCInterpolation<CCMove, Vector3> {
    void Write(const Vector3& value) override { Target().SetPosition(value); }
};

class CCScale final : public CCInterpolation<CCScale, Vector3> {
    void Write(const Vector3& value) override { Target().SetLocalScale(value); }
};

/// Interpolates the target's Euler angles in world space, so the rotation isn't always the shortest one.
class CCRotation final : public CCInterpolation<CCRotation, Vector3> {
    void Write(const Vector3& value) override { Target().SetEulerAngles(value); }
};

/// Changes the colour of the renderer's own material.
class CCColor final : public CCInterpolation<CCColor, Color> {
public:
    static constexpr auto Cretate = &Create;

private:
    void Write(const Color& value) override;
};

/// Fades the target's canvas group, adding one if there is none.
class CCUIAlpha final : public CCInterpolation<CCUIAlpha, float> {
    void Write(const float& value) override;
};

/// Moves the target's anchored position by a small step in each frame, on top of any other movement. The last step sets
/// the exact end position.
class CCUIMove final : public CCActionTime {
public:
    CCUIMove(Vector2 start, Vector2 end, float time) : CCActionTime(time), StartPos(start), EndPos(end) {}
    static std::shared_ptr<CCUIMove> Create(Vector2 start, Vector2 end, float time);

private:
    void StartRun() override;
    void OnUpdate(float dt) override;
    void EndRun() override;

    Vector2 StartPos, EndPos;
};

/// Makes the target jump by `delta`. If the height is positive, the curve dips below the straight line to the end
/// point.
class CCJump final : public CCAction {
public:
    CCJump(float duration, Vector2 delta, float height, int jumps)
        : CCAction(duration), mDelta(delta), mHeight(height), mJumps(jumps) {}
    static std::shared_ptr<CCJump> Create(float duration, Vector2 delta, float height, int jumps);

    void SetTarget(Transform* target) override;

private:
    void OnUpdate(float ratio) override;

    Vector2 mDelta;
    float mHeight;
    int mJumps;
    Vector3 mOrigin;
};

}  // namespace Quillory
