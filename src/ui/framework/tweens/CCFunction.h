#pragma once

#include <string>

#include "engine/math/Color.h"
#include "ui/framework/tweens/FlowActions.h"

namespace Quillory {

class AudioClip;
class Component;
class Graphic;
class Label;
class RectTransform;
class SceneObject;

/// Functions that create, start and return an action. If there is no parameter for the start value, the current one is
/// used. If the target is null, they log an error and return null.
namespace CCFunction {

using Action = std::shared_ptr<CCAction>;

/// The object that an action changes. It can be passed as an object, a component or a transform.
struct Target {
    Target(std::nullptr_t) {}
    Target(Transform* transform) : transform(transform) {}
    Target(const SceneObject* object);
    Target(const Component* component);

    Transform* transform = nullptr;
};

/// The rectangle that an action moves. It can be passed as a rectangle or as a graphic.
struct UITarget {
    UITarget(RectTransform* rect) : rect(rect) {}
    UITarget(const Graphic* graphic);

    RectTransform* rect;
    bool isGraphic = false;
};

Action Move(Target target, const Vector3& start, const Vector3& end, float time);
Action MoveTo(Target target, const Vector3& start, const Vector3& end, float time);
Action MoveTo(Target target, const Vector3& end, float time);
Action MoveX(Target target, float start, float end, float time);
Action MoveY(Target target, float start, float end, float time);
Action MoveZ(Target target, float start, float end, float time);
Action MoveToX(Target target, float end, float time);
Action MoveToY(Target target, float end, float time);
Action MoveToZ(Target target, float end, float time);

Action UIMove(UITarget target, Vector2 start, Vector2 end, float time);
Action UIMoveTo(UITarget target, Vector2 start, Vector2 end, float time);
Action UIMoveTo(UITarget target, Vector2 end, float time);
Action UIMoveX(UITarget target, float start, float end, float time);
Action UIMoveY(UITarget target, float start, float end, float time);
/// Despite its name, doesn't move the target. The action only waits for the given time.
Action UIMoveZ(UITarget target, float start, float end, float time);
Action UIMoveToX(UITarget target, float end, float time);
Action UIMoveToY(UITarget target, float end, float time);

Action BezierMove(Target target, Vector2 start, Vector2 end, bool raised, float time);
Action BezierMove(Target target, Vector2 start, Vector2 end, Vector2 control, float time);
Action BezierMove(Target target, const Vector3& start, const Vector3& end, const Vector3& control, float time);
Action BezierMove(Target target, const std::vector<Vector2>& points, float time);
Action BezierMove(Target target, const std::vector<Vector3>& points, float time);
Action BezierMove(Target target, const std::vector<Transform*>& points, float time);

Action UIBezierMove(UITarget target, Vector2 start, Vector2 end, float time);
Action UIBezierMove(UITarget target, Vector2 start, Vector2 end, Vector2 control, float time);
Action UIBezierMove(UITarget target, const std::vector<Vector2>& points, float time);
Action UIBezierMove(UITarget target, const std::vector<RectTransform*>& points, float time);

/// Fades the canvas group on the target's object. Overloads with two transforms ignore the first one.
Action UIAlpha(Target target, float start, float end, float time);
Action UIAlpha(Target target, float end, float time);
Action UIAlpha(Transform*, Transform* target, float start, float end, float time);
Action UIAlpha(Transform*, Transform* target, float end, float time);

Action Rotation(Target target, const Vector3& start, const Vector3& end, float time);
Action RotationTo(Target target, const Vector3& end, float time);
Action RotationX(Target target, float start, float end, float time);
Action RotationY(Target target, float start, float end, float time);
Action RotationZ(Target target, float start, float end, float time);
Action RotationX(Target target, float end, float time);
Action RotationY(Target target, float end, float time);
Action RotationZ(Target target, float end, float time);

Action Scale(Target target, const Vector3& start, const Vector3& end, float time);
Action ScaleTo(Target target, const Vector3& end, float time);
Action ScaleToX(Target target, float start, float end, float time);
Action ScaleToY(Target target, float start, float end, float time);
Action ScaleToZ(Target target, float start, float end, float time);
Action ScaleToX(Target target, float end, float time);
Action ScaleToY(Target target, float end, float time);
Action ScaleToZ(Target target, float end, float time);

/// Returns the colour of the renderer's material; white if there is none.
Quillory::Color getColor(const Transform& target);
Action Color(Target target, const Quillory::Color& start, const Quillory::Color& end, float time);
Action ColorTo(Target target, const Quillory::Color& end, float time);
Action ColorR(Target target, float start, float end, float time);
Action ColorG(Target target, float start, float end, float time);
Action ColorB(Target target, float start, float end, float time);
Action ColorA(Target target, float start, float end, float time);
Action ColorRTO(Target target, float end, float time);
Action ColorGTO(Target target, float end, float time);
Action ColorBTO(Target target, float end, float time);
Action ColorATO(Target target, float end, float time);

Action Jump(Target target, Vector2 delta, float height, int jumps, float time);
Action Typewriting(Label* text, std::string content, float time, std::shared_ptr<const AudioClip> clip = {});
Action Typewriting(Target, Label* text, std::string content, float time, std::shared_ptr<const AudioClip> clip = {});
Action Turn(Target label, int start, int end, float time);
std::shared_ptr<CCDelay> Delay(Target target, OwnedDelegate<void()> action, float time, CCDelay::OnAction handle = {},
                               std::vector<std::any> parameters = {});

}  // namespace CCFunction

/// Calls `callback` after `time` seconds. The action runs on the object of the `CoroutineManager`; throws `Error` if
/// there is none.
std::shared_ptr<CCAction> DelayCallBack(OwnedDelegate<void()> callback, float time);

}  // namespace Quillory
