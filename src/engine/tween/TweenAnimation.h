#pragma once

#include "engine/content/EnumNames.h"
#include "engine/tween/Tween.h"

namespace Quillory {

ENUM_NAMES(Ease, "default", "linear", "inOutQuad", "outQuad")

enum class TweenKind { Move, LocalMove, Rotate, LocalRotate, Scale };
ENUM_NAMES(TweenKind, "move", "localMove", "rotate", "localRotate", "scale")

/// A tween of its object's transform that a template sets up.
class TweenAnimation final : public Component {
public:
    TweenKind kind = TweenKind::LocalMove;
    Vector3 end;
    /// With it, the end is what this transform has when the tween is created.
    Ref<Transform> endAt;
    float duration = 1;
    float delay = 0;
    Ease ease = Ease::Default;
    bool autoPlay = true;
    /// A method that is called at the end, with this object, on the components of `receiver` or of this object.
    std::string onComplete;
    Ref<SceneObject> receiver;

    /// A new, paused tween from where the object stands when that starts.
    void CreateTween();
    /// Puts the object back where the tween began.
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
