#pragma once

#include "engine/content/EnumNames.h"
#include "engine/content/FieldList.h"
#include "engine/scene/Methods.h"
#include "ui/framework/tweens/CCAction.h"

namespace Quillory {

/// `Loop` plays its leg again and again, `Repeatedly` the way back once. `PingPong` plays the leg and then repeats the
/// way back; only a scale turns round after every leg.
enum class CCTweenStyle { Once, Loop, Repeatedly, PingPong };
ENUM_NAMES(CCTweenStyle, "once", "loop", "repeatedly", "pingPong")

/// Base of the components that animate their own object with actions. Each play starts a chain of its own, which runs
/// until one of its legs is stopped.
class CCTweener : public Component {
public:
    using Style = CCTweenStyle;

    virtual void PlayForward() { Play(false); }
    virtual void PlayReverse() { Play(true); }
    /// Takes the values that a new tweener begins with from the object.
    virtual void StartValue() {}

    bool IsStartRun = false;
    bool IsAllreadyRunning = false;
    Style style = Style::Once;

    FIELDS(CCTweener, IsStartRun, style)
    METHODS(CCTweener, PlayForward, PlayReverse)

protected:
    /// Starts one leg; none when there is nothing to move.
    virtual std::shared_ptr<CCAction> StartLeg(bool backwards) = 0;
    /// Which way the single leg of `Repeatedly` goes, and all legs of `PingPong` after this one.
    virtual bool WayBack(bool backwards) const { return !backwards; }
    virtual bool Alternates() const { return false; }

    void Start() override;

private:
    void Play(bool backwards);
    void Chain(bool backwards, bool turns);
};

}  // namespace Quillory
