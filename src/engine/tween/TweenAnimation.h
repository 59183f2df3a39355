#pragma once

#include "engine/content/EnumNames.h"
#include "engine/tween/Tween.h"

namespace Quillory {

ENUM_NAMES(Ease, "default", "linear", "inOutQuad", "outQuad")

enum class TweenKind { Move, LocalMove, Rotate, LocalRotate, Scale };
ENUM_NAMES(TweenKind, "move", "localMove", "rotate", "localRotate", "scale")

/// Runs a tween on its object's transform. A template configures it.
class TweenAnimation final : public Component {
public:
    TweenKind kind = TweenKind::LocalMove;
    Vector3 end;
    /// If set, the tween doesn't use `end`, but the value that this transform has when the tween is created.
    Ref<Transform> endAt;
    float duration = 1;
    float delay = 0;
    Ease ease = Ease::Default;
    bool autoPlay = true;
    /// Method to call at the end, with this object as the argument. It is called on `receiver` or, if that is null, on
    /// this object.
    std::string onComplete;
    Ref<SceneObject> receiver;

    /// Creates a new, paused tween. Its start value is read when it starts.
    void CreateTween();
    /// Moves the object back to where the tween started.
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
