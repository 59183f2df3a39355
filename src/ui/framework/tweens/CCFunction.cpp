/*
 * Builds actions that animate a transform, a UI rectangle, a colour or a text, and starts them. A
 * call goes from a public function to an action factory and then to `Run`, which rejects a null
 * target or hands the action to `CCExtension::RunAction`. Variants for a single axis or colour
 * channel go through `AnimateMember`, which takes the other components from the current value and
 * calls the function for the full value. Current values are read at the time of the call, not when
 * the action is first stepped. `DelayCallBack` offers a delay to scripts without asking them for a
 * target.
 */
#include "ui/framework/tweens/CCFunction.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/render/Renderer.h"
#include "engine/text/Label.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "ui/framework/tweens/CCActionMgr.h"
#include "ui/framework/tweens/CurveActions.h"
#include "ui/framework/tweens/TextActions.h"
#include "ui/framework/tweens/ValueActions.h"

namespace Quillory::CCFunction {

namespace {

using Tint = Quillory::Color;

// Both messages say that the passed Transform is null. They differ only by a space, so a search of
// the log for one doesn't find the other.
constexpr const char* kNoMoveTarget = "传入Transform 为空请检查 ";
constexpr const char* kNoTarget = "传入 Transform 为空请检查 ";

// The caller has already created the action, so a null target only discards it. On success, the
// manager's list and the caller share the same action, so the caller can still change it, as
// `CCTweener` does when it sets `OnComplete`.
Action Run(Target target, const char* error, const Action& action) {
    if (!target.transform) {
        Debug::LogError(error);
        return nullptr;
    }
    CCExtension::RunAction(*target.transform, action);
    return action;
}

Action RunCurve(Target target, BezierConfig curve, float time) {
    // The curve factories take the time first, unlike `CCMove` and `CCScale`, which take it last.
    return Run(target, kNoTarget, CCBezier::Create(time, std::move(curve)));
}

Action RunUICurve(UITarget target, BezierConfig curve, float time) {
    // `isGraphic` only selects the message, which names the type that the caller passed. The
    // action itself always runs on the rectangle.
    return Run(target.rect, target.isGraphic ? "传入 Graphic 为空请检查 " : "传入 RectTransform 为空请检查 ",
               CCUIBezier::Create(time, std::move(curve)));
}

// Each of these functions returns the current value of one property of the target. If there is no target, the result
// doesn't matter, because no action is started.
Vector3 PositionOf(Target target) {
    return target.transform ? target.transform->Position() : Vector3();
}
Vector3 AnglesOf(Target target) {
    return target.transform ? target.transform->EulerAngles() : Vector3();
}
Vector3 ScaleOf(Target target) {
    return target.transform ? target.transform->LocalScale() : Vector3();
}
Tint ColorOf(Target target) {
    return target.transform ? getColor(*target.transform) : Tint();
}
Vector2 AnchoredPositionOf(UITarget target) {
    return target.rect ? target.rect->AnchoredPosition() : Vector2();
}

/// Starts an action that changes a single component of a value, keeping the others.
template <class TargetType, class Value, class Argument>
Action AnimateMember(Action (*starter)(TargetType, Argument, Argument, float), TargetType target, Value current,
                     float Value::*member, std::optional<float> start, float end, float time) {
    // Both ends begin as copies of the current value, and then only `member` is replaced. At
    // position (1, 2, 3), `MoveX` from 5 to 9 gives (5, 2, 3) and (9, 2, 3). `MoveToX` to 9 passes
    // no start, which gives (1, 2, 3) and (9, 2, 3).
    Value from = current, to = current;
    if (start) from.*member = *start;
    to.*member = end;
    return starter(target, from, to, time);
}

}  // namespace

// A null object or component becomes a null transform instead of being dereferenced, so that `Run`
// can report it.
Target::Target(const SceneObject* object) : transform(object ? &object->GetTransform() : nullptr) {}
Target::Target(const Component* component) : transform(component ? &component->GetTransform() : nullptr) {}

// `isGraphic` is set even for a null graphic, because that is the case in which the error message
// needs it.
UITarget::UITarget(const Graphic* graphic)
    : rect(graphic ? &RectTransform::Require(graphic->Object()) : nullptr), isGraphic(true) {}

Action Move(Target target, const Vector3& start, const Vector3& end, float time) {
    return Run(target, kNoMoveTarget, CCMove::Create(start, end, time));
}

Action MoveTo(Target target, const Vector3& start, const Vector3& end, float time) {
    return Move(target, start, end, time);
}

Action MoveTo(Target target, const Vector3& end, float time) {
    // The start is fixed here. If another action moves the target before the first step, this one
    // still begins at the position read now.
    return Move(target, PositionOf(target), end, time);
}

Action MoveX(Target target, float start, float end, float time) {
    return AnimateMember(&Move, target, PositionOf(target), &Vector3::x, start, end, time);
}

Action MoveY(Target target, float start, float end, float time) {
    return AnimateMember(&Move, target, PositionOf(target), &Vector3::y, start, end, time);
}

Action MoveZ(Target target, float start, float end, float time) {
    return AnimateMember(&Move, target, PositionOf(target), &Vector3::z, start, end, time);
}

Action MoveToX(Target target, float end, float time) {
    return AnimateMember(&Move, target, PositionOf(target), &Vector3::x, {}, end, time);
}

Action MoveToY(Target target, float end, float time) {
    return AnimateMember(&Move, target, PositionOf(target), &Vector3::y, {}, end, time);
}

Action MoveToZ(Target target, float end, float time) {
    return AnimateMember(&Move, target, PositionOf(target), &Vector3::z, {}, end, time);
}

Action UIMove(UITarget target, Vector2 start, Vector2 end, float time) {
    return Run(target.rect, target.isGraphic ? kNoMoveTarget : "RectTransform 为空请检查 ",
               CCUIMove::Create(start, end, time));
}

Action UIMoveTo(UITarget target, Vector2 start, Vector2 end, float time) {
    return UIMove(target, start, end, time);
}

Action UIMoveTo(UITarget target, Vector2 end, float time) {
    return UIMove(target, AnchoredPositionOf(target), end, time);
}

Action UIMoveZ(UITarget target, float, float, float time) {
    // Both numbers are ignored, and start and end are the same point: at (10, 20), the action goes
    // from (10, 20) to (10, 20). It still runs for `time`, so it can serve as a step in a
    // sequence.
    return UIMoveTo(target, AnchoredPositionOf(target), time);
}

Action UIMoveX(UITarget target, float start, float end, float time) {
    return AnimateMember(&UIMove, target, AnchoredPositionOf(target), &Vector2::x, start, end, time);
}

Action UIMoveY(UITarget target, float start, float end, float time) {
    return AnimateMember(&UIMove, target, AnchoredPositionOf(target), &Vector2::y, start, end, time);
}

Action UIMoveToX(UITarget target, float end, float time) {
    return AnimateMember(&UIMove, target, AnchoredPositionOf(target), &Vector2::x, {}, end, time);
}

Action UIMoveToY(UITarget target, float end, float time) {
    return AnimateMember(&UIMove, target, AnchoredPositionOf(target), &Vector2::y, {}, end, time);
}

Action BezierMove(Target target, Vector2 start, Vector2 end, bool raised, float time) {
    // The type of the third value selects the `BezierConfig` constructor: a bool here, a control
    // point in the next two overloads.
    return RunCurve(target, {start, end, raised}, time);
}

Action BezierMove(Target target, Vector2 start, Vector2 end, Vector2 control, float time) {
    return RunCurve(target, {start, end, control}, time);
}

Action BezierMove(Target target, const Vector3& start, const Vector3& end, const Vector3& control, float time) {
    return RunCurve(target, {start, end, control}, time);
}

Action BezierMove(Target target, const std::vector<Vector2>& points, float time) {
    return RunCurve(target, BezierConfig(points), time);
}

Action BezierMove(Target target, const std::vector<Vector3>& points, float time) {
    return RunCurve(target, BezierConfig(points), time);
}

Action BezierMove(Target target, const std::vector<Transform*>& points, float time) {
    std::vector<Vector3> places;
    // Positions are copied now, so moving the points later doesn't change the curve. Unlike a null
    // target, which is only logged, a null point makes `need` throw, and this happens before the
    // target is checked.
    for (const Transform* point : points) places.push_back(need(point, "point of a curve").Position());
    return BezierMove(target, places, time);
}

Action UIBezierMove(UITarget target, Vector2 start, Vector2 end, float time) {
    // Without a control point, the curve is always built with `raised` set to true; `BezierMove`
    // leaves that choice to its caller.
    return RunUICurve(target, {start, end, true}, time);
}

Action UIBezierMove(UITarget target, Vector2 start, Vector2 end, Vector2 control, float time) {
    return RunUICurve(target, {start, end, control}, time);
}

Action UIBezierMove(UITarget target, const std::vector<Vector2>& points, float time) {
    return RunUICurve(target, BezierConfig(points), time);
}

Action UIBezierMove(UITarget target, const std::vector<RectTransform*>& points, float time) {
    std::vector<Vector2> places;
    // Uses anchored positions, the same values that `UIMove` works with, and not `Position` as the
    // overload for transforms does. A null point throws here too.
    for (const RectTransform* point : points) places.push_back(need(point, "point of a curve").AnchoredPosition());
    return UIBezierMove(target, places, time);
}

Action UIAlpha(Target target, float start, float end, float time) {
    return Run(target, kNoTarget, CCUIAlpha::Create(start, end, time));
}

Action UIAlpha(Target target, float end, float time) {
    // Without a canvas group, the object counts as fully visible: fading to 0 then starts at 1. A
    // null target also gets 1, but `Run` rejects it afterwards.
    const auto* group = target.transform ? target.transform->Object().GetComponent<CanvasGroup>() : nullptr;
    return UIAlpha(target, group ? group->Alpha() : 1, end, time);
}

Action UIAlpha(Transform*, Transform* target, float start, float end, float time) {
    return UIAlpha(Target(target), start, end, time);
}

Action UIAlpha(Transform*, Transform* target, float end, float time) {
    return UIAlpha(Target(target), end, time);
}

Action Rotation(Target target, const Vector3& start, const Vector3& end, float time) {
    return Run(target, kNoTarget, CCRotation::Create(start, end, time));
}

Action RotationTo(Target target, const Vector3& end, float time) {
    return Rotation(target, AnglesOf(target), end, time);
}

Action RotationX(Target target, float start, float end, float time) {
    return AnimateMember(&Rotation, target, AnglesOf(target), &Vector3::x, start, end, time);
}

Action RotationY(Target target, float start, float end, float time) {
    return AnimateMember(&Rotation, target, AnglesOf(target), &Vector3::y, start, end, time);
}

Action RotationZ(Target target, float start, float end, float time) {
    return AnimateMember(&Rotation, target, AnglesOf(target), &Vector3::z, start, end, time);
}

// Only the number of arguments separates this overload from the one with a start value.
// `RotationX(t, 0, 90, 1)` turns from 0 to 90 in one second, while `RotationX(t, 90, 1)` starts at
// the current angle. Leaving out the time of the longer form still compiles: `RotationX(t, 0, 90)`
// means an end of 0 and a time of 90.
Action RotationX(Target target, float end, float time) {
    return AnimateMember(&Rotation, target, AnglesOf(target), &Vector3::x, {}, end, time);
}

Action RotationY(Target target, float end, float time) {
    return AnimateMember(&Rotation, target, AnglesOf(target), &Vector3::y, {}, end, time);
}

Action RotationZ(Target target, float end, float time) {
    return AnimateMember(&Rotation, target, AnglesOf(target), &Vector3::z, {}, end, time);
}

Action Scale(Target target, const Vector3& start, const Vector3& end, float time) {
    return Run(target, kNoTarget, CCScale::Create(start, end, time));
}

Action ScaleTo(Target target, const Vector3& end, float time) {
    return Scale(target, ScaleOf(target), end, time);
}

// Takes an explicit start although its name contains "To". `MoveToX` has no such form; there,
// `MoveX` is the variant with a start.
Action ScaleToX(Target target, float start, float end, float time) {
    return AnimateMember(&Scale, target, ScaleOf(target), &Vector3::x, start, end, time);
}

Action ScaleToY(Target target, float start, float end, float time) {
    return AnimateMember(&Scale, target, ScaleOf(target), &Vector3::y, start, end, time);
}

Action ScaleToZ(Target target, float start, float end, float time) {
    return AnimateMember(&Scale, target, ScaleOf(target), &Vector3::z, start, end, time);
}

// Shares its name with the overload above, so the argument count decides whether the first number
// is the start or the end, as with `RotationX`.
Action ScaleToX(Target target, float end, float time) {
    return AnimateMember(&Scale, target, ScaleOf(target), &Vector3::x, {}, end, time);
}

Action ScaleToY(Target target, float end, float time) {
    return AnimateMember(&Scale, target, ScaleOf(target), &Vector3::y, {}, end, time);
}

Action ScaleToZ(Target target, float end, float time) {
    return AnimateMember(&Scale, target, ScaleOf(target), &Vector3::z, {}, end, time);
}

Tint getColor(const Transform& target) {
    const auto* renderer = target.Object().GetComponent<Renderer>();
    // A missing renderer, a missing material and a material without `_Color` all lead to white.
    // The property is checked before it is read.
    const Material* material = renderer ? renderer->SharedMaterial() : nullptr;
    return material && material->HasProperty("_Color") ? material->GetColor("_Color") : Tint::White();
}

// Inside this namespace, `Color` is this function and hides the type of the same name, which is
// why the type is written as `Tint`.
Action Color(Target target, const Tint& start, const Tint& end, float time) {
    return Run(target, "传入 Transform 为空 无法完成颜色渐变", CCColor::Cretate(start, end, time));
}

Action ColorTo(Target target, const Tint& end, float time) {
    return Color(target, ColorOf(target), end, time);
}

Action ColorR(Target target, float start, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::r, start, end, time);
}

Action ColorG(Target target, float start, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::g, start, end, time);
}

Action ColorB(Target target, float start, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::b, start, end, time);
}

Action ColorA(Target target, float start, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::a, start, end, time);
}

// Starts from the result of `getColor`. On an object without a material colour that is white, so a
// red of 0.5 fades from (1, 1, 1) to (0.5, 1, 1) and leaves alpha as it is.
Action ColorRTO(Target target, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::r, {}, end, time);
}

Action ColorGTO(Target target, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::g, {}, end, time);
}

Action ColorBTO(Target target, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::b, {}, end, time);
}

Action ColorATO(Target target, float end, float time) {
    return AnimateMember(&Color, target, ColorOf(target), &Tint::a, {}, end, time);
}

Action Jump(Target target, Vector2 delta, float height, int jumps, float time) {
    // The factory takes `time` before `height`. Both are floats, so swapping them would compile
    // without an error.
    return Run(target, kNoTarget, CCJump::Create(time, delta, height, jumps));
}

Action Typewriting(Label* text, std::string content, float time, std::shared_ptr<const AudioClip> clip) {
    // The label is used twice: converted to a `Target`, it gives `Run` the transform to check and
    // to run on, and the action also receives it directly. The factory is called even if the label
    // is null; `Run` then logs the error and drops the action.
    return Run(text, "传入 text 为空请检查 ", CCUITypewriting::Cerate(text, std::move(content), time, std::move(clip)));
}

Action Typewriting(Target, Label* text, std::string content, float time, std::shared_ptr<const AudioClip> clip) {
    // The first argument is ignored, even if it is null. The action runs on the label's own
    // transform.
    return Typewriting(text, std::move(content), time, std::move(clip));
}

Action Turn(Target label, int start, int end, float time) {
    return Run(label, "传入 Text Transform 为空请检查 ", CCNumberTurn::Create(start, end, time));
}

std::shared_ptr<CCDelay> Delay(Target target, OwnedDelegate<void()> action, float time, CCDelay::OnAction handle,
                               std::vector<std::any> parameters) {
    const auto delay = CCDelay::Create(std::move(action), time);
    // Set before `Run`, so that the delay is complete when it enters the manager's list.
    delay->SetHandle(std::move(handle), std::move(parameters));
    // `Run` returns the base type, so its result serves only as a success check, and the pointer
    // with the type `CCDelay` is returned instead. After a null target, the caller gets null and
    // the delay was never started.
    return Run(target, "传入 Transfrom 为空 请检查", delay) ? delay : nullptr;
}

}  // namespace Quillory::CCFunction

namespace Quillory {

std::shared_ptr<CCAction> DelayCallBack(OwnedDelegate<void()> callback, float time) {
    // Scripts pass no target, so the `CoroutineManager` provides one. The manager steps an action
    // only while its target exists, so the delay is stopped if that object is destroyed before the
    // time is up.
    return CCFunction::Delay(&need(Manager::Get<CoroutineManager>(), "routine manager"), std::move(callback), time);
}

// Makes `DelayCallBack` callable from scripts through the `Util` table. The other functions in
// this file aren't exported here.
SCRIPT_TABLE(Util) {
    exports.Function<&DelayCallBack>();
}

}  // namespace Quillory
