#pragma once

#include "engine/content/EnumNames.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"
#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// `Loop` repeats the movement. Despite its name, `Repeatedly` plays it only once, and backwards. `PingPong` plays it
/// forwards once, and then always backwards. Only a `CCTweenScale` really moves back and forth.
enum class CCTweenStyle { Once, Loop, Repeatedly, PingPong };
ENUM_NAMES(CCTweenStyle, "once", "loop", "repeatedly", "pingPong")

/// Base class for components that animate their object with actions. Starting an animation doesn't stop an earlier one.
/// A repeating animation continues until its current action is stopped.
class CCTweener : public Component {
public:
    using Style = CCTweenStyle;

    virtual void PlayForward() { Play(/*backwards=*/false); }
    virtual void PlayReverse() { Play(/*backwards=*/true); }
    /// Initializes the start and end values from the current state of the object.
    virtual void StartValue() {}

    bool IsStartRun = false;
    bool IsAllreadyRunning = false;
    Style style = Style::Once;

    FIELDS(CCTweener, IsStartRun, style)
    METHODS(CCTweener, PlayForward, PlayReverse)

protected:
    /// Starts a single movement and returns its action; null if there is nothing to animate.
    virtual std::shared_ptr<CCAction> StartMovement(bool backwards) = 0;
    /// Returns whether to play the next movement backwards. `backwards` is the direction of the previous movement or,
    /// for the style `Repeatedly`, the requested direction. Not used for the styles `Once` and `Loop`.
    virtual bool NextDirection(bool backwards) const { return !backwards; }
    /// Whether the style `PingPong` changes direction after every movement, and not only after the first one.
    virtual bool ReversesEachTime() const { return false; }

    void Start() override;

private:
    void Play(bool backwards);
    /// Plays movements one after another. If `changesDirection` is true, `NextDirection` determines the direction of
    /// the second one.
    void PlayEndlessly(bool backwards, bool changesDirection);
};

}  // namespace Quillory
