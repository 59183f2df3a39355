/*
 * Components that play one movement each: fading, moving, scaling, following a curve or counting.
 * `StartValue` fills in the end points or the kind of coordinates from the object's current state,
 * and `StartMovement` turns the fields into an action through `CCFunction`. For most of them,
 * playing backwards means swapping the end points or reversing the path. Scripts can also start
 * scaling and curve movements directly, with a callback for the end.
 */
#include "ui/framework/tweens/Tweeners.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RectTransform.h"
#include "ui/framework/tweens/CCFunction.h"

namespace Quillory {

namespace {

/// Returns the two values in the order in which the movement reaches them.
template <class Value>
std::pair<Value, Value> StartAndEnd(const Value& start, const Value& end, bool backwards) {
    return backwards ? std::pair(end, start) : std::pair(start, end);
}

/// Returns the points in the order in which the movement passes them.
template <class Point>
std::vector<Point> PathThrough(std::vector<Point> points, bool backwards) {
    // `points` is a copy, so the component's own list keeps its order and can be played in either
    // direction again.
    if (backwards) std::ranges::reverse(points);
    return points;
}

}  // namespace

void CCTweenAlpha::StartValue() {
    // Prepares a fade-out from the current alpha. Played backwards, it fades from 0 to that alpha.
    StartAlpha = Object().GetOrAddComponent<CanvasGroup>().Alpha();
    EndAlpha = 0;
}

std::shared_ptr<CCAction> CCTweenAlpha::StartMovement(bool backwards) {
    const auto [from, to] = StartAndEnd(StartAlpha, EndAlpha, backwards);
    return CCFunction::UIAlpha(this, from, to, durtion);
}

void CCTweenPosition::StartValue() {
    const RectTransform* rect = RectTransform::Of(GetTransform());
    // `isUI` also decides how `StartMovement` reads the two positions, so it has to change
    // together with them.
    isUI = rect;
    // Both ends get the current position, so the object stays in place until one of them is
    // changed.
    ToPosition = FormPosition =
        rect ? Vector3{rect->AnchoredPosition().x, rect->AnchoredPosition().y, 0} : GetTransform().Position();
}

std::shared_ptr<CCAction> CCTweenPosition::StartMovement(bool backwards) {
    const auto [from, to] = StartAndEnd(FormPosition, ToPosition, backwards);
    if (!isUI) return CCFunction::Move(this, from, to, MoveTime);
    return CCFunction::UIMove(RectTransform::Of(GetTransform()), {from.x, from.y}, {to.x, to.y}, MoveTime);
}

void CCTweenScale::PlayForwardByLua(float from, float to, OwnedDelegate<void()> funcCB) {
    // Takes the end points from the arguments and leaves `FormScale` and `ToScale` unchanged; only
    // the duration comes from the component.
    CCFunction::Scale(this, {from, from, 0}, {to, to, 0}, ScaleTime)->OnComplete = std::move(funcCB);
}

std::shared_ptr<CCAction> CCTweenScale::StartMovement(bool backwards) {
    const auto [from, to] = StartAndEnd(FormScale, ToScale, backwards);
    return CCFunction::Scale(this, from, to, ScaleTime);
}

void CCTweenBezier::Awake() {
    // Either the object template contains the positions of the control points, or they are read from other objects.
    if (usingPos) return;

    // Points already stored in the lists would otherwise be added to the ones read below.
    RemoveAllPosition();
    for (const Ref<Transform>& point : T3Pos) {
        // Missing transforms are skipped, which leaves a curve with fewer control points.
        if (!point) continue;
        if (isV2) {
            // In this mode, a point without a `RectTransform` is left out too.
            if (const RectTransform* rect = RectTransform::Of(*point)) V2Pos.push_back(rect->AnchoredPosition());
        } else {
            V3Pos.push_back(point->Position());
        }
    }
}

void CCTweenBezier::StartValue() {
    // The pointer converts to true if this object has a `RectTransform`. This selects `V2Pos` for
    // later movements, otherwise `V3Pos`.
    isV2 = RectTransform::Of(GetTransform());
}

void CCTweenBezier::RemoveAllPosition() {
    V2Pos.clear();
    V3Pos.clear();
}

void CCTweenBezier::PlayForwardByLua(float duration, OwnedDelegate<void()> callback) {
    // The new duration is kept, so it also applies to later movements made by `StartMovement`.
    Duration = duration;
    // Uses `V2Pos` whatever `isV2` says, in the order in which the points were added.
    const auto move = CCFunction::UIBezierMove(RectTransform::Of(GetTransform()), V2Pos, Duration);
    // If no movement was created, the callback is dropped without being called.
    if (move) move->OnComplete = std::move(callback);
}

std::shared_ptr<CCAction> CCTweenBezier::StartMovement(bool backwards) {
    if (!isV2) return CCFunction::BezierMove(this, PathThrough(V3Pos, backwards), Duration);
    return CCFunction::UIBezierMove(RectTransform::Of(GetTransform()), PathThrough(V2Pos, backwards), Duration);
}

bool CCTweenBezier::NextDirection(bool backwards) const {
    // Always play the next movement backwards, from the last point to the first. Only `PingPong` with world positions
    // goes in the opposite direction of the previous movement.
    return style == Style::PingPong && !isV2 ? !backwards : true;
}

void CCTweenNumber::DoPerStepAction(const OwnedDelegate<void()>& action) const {
    if (perStepFunction) action();
}

std::shared_ptr<CCAction> CCTweenNumber::StartMovement(bool) {
    const bool hasPlayed = curAction != nullptr;
    // `curAction` is never reset, so it also records that the number has been played. A call with
    // equal numbers returns before setting it, so the count can still start once the numbers
    // differ.
    if (startNumber == endNumber || hasPlayed) return nullptr;
    IsAllreadyRunning = true;
    curAction = CCFunction::Turn(this, startNumber, endNumber, duration);
    return curAction;
}

void CCTweenNumber::OnDestroy() {
    // The action is held by a shared pointer and could outlive this component, so it is stopped
    // explicitly.
    if (curAction) curAction->Stop();
}

REGISTER_COMPONENT(CCTweenAlpha)
REGISTER_COMPONENT(CCTweenPosition)
REGISTER_COMPONENT(CCTweenScale)
REGISTER_COMPONENT(CCTweenBezier)
REGISTER_COMPONENT(CCTweenNumber)

SCRIPT_CLASS(CCTweenScale) {
    exports.Function<&CCTweenScale::PlayForwardByLua>();
}

SCRIPT_CLASS(CCTweenBezier) {
    exports.Function<&CCTweenBezier::PlayForwardByLua>();
    exports.Function<&CCTweenBezier::AddPosition>();
    exports.Function<&CCTweenBezier::RemoveAllPosition>();
}

SCRIPT_CLASS(CCTweenNumber) {
    // Scripts use the names given here, not those of the members. Changing one of these strings
    // breaks the scripts that use it.
    exports.Property<&CCTweenNumber::startNumber>("Start");
    exports.Property<&CCTweenNumber::endNumber>("End");
    exports.Property<&CCTweenNumber::duration>("Duration");
    exports.Function<&CCTweenNumber::SetPerStepAction>();
    exports.Function<&CCTweenNumber::DoPerStepAction>();
}

}  // namespace Quillory
