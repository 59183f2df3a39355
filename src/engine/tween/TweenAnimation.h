#pragma once

#include "engine/content/EnumNames.h"
#include "engine/tween/Tween.h"

namespace Quillory {

ENUM_NAMES(Ease, "default", "linear", "inOutQuad", "outQuad")

enum class TweenKind { Move, LocalMove, Rotate, LocalRotate, Scale };
ENUM_NAMES(TweenKind, "move", "localMove", "rotate", "localRotate", "scale")

/// Runs a tween on its object's transform.
class TweenAnimation final : public Component {
public:
    TweenKind kind = TweenKind::LocalMove;
    Vector3 end;
    /// If set, the tween ends at the current value of this transform instead of at `end`. The value is read when the
    /// tween is created.
    Ref<Transform> endAt;
    float duration = 1;
    float delay = 0;
    Ease ease = Ease::Default;
    bool autoPlay = true;
    /// Method to call at the end, with this object as the argument. Called on `receiver`, or on this object if that is
    /// null.
    std::string onComplete;
    Ref<SceneObject> receiver;

    /// Creates a new, paused tween. Its start value is read when it starts.
    void CreateTween();
    /// Restores the value that the object had when the tween started.
    void Rewind() { mTween.Rewind(); }
    void Restart();

    FIELDS(TweenAnimation, kind, end, endAt, duration, delay, ease, autoPlay, onComplete, receiver)
    METHODS(TweenAnimation, Rewind, Restart)

protected:
    void Start() override;
    void OnDestroy() override { mTween.Kill(); }

private:
    Tween Make() const;
    void Complete();

    Tween mTween;
};

}  // namespace Quillory
