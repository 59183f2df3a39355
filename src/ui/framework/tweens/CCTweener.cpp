#include "ui/framework/tweens/CCTweener.h"

#include "core/lua/binding/ScriptExport.h"

namespace Quillory {

void CCTweener::Start() {
    IsAllreadyRunning = true;
    if (IsStartRun) PlayForward();
}

void CCTweener::Play(bool backwards) {
    switch (style) {
        case Style::Once: StartMovement(backwards); break;
        case Style::Loop: PlayEndlessly(backwards, /*changesDirection=*/false); break;
        // Despite its name, this style plays the movement only once, and in the other direction.
        case Style::Repeatedly: StartMovement(NextDirection(backwards)); break;
        case Style::PingPong: PlayEndlessly(backwards, /*changesDirection=*/true); break;
    }
}

// With `changesDirection`, most tweeners only change their direction once, after the first movement. `CCTweenScale`
// changes it after each movement.
void CCTweener::PlayEndlessly(bool backwards, bool changesDirection) {
    const auto movement = StartMovement(backwards);
    if (!movement) return;

    const auto playNext = [=, this] {
        const bool nextBackwards = changesDirection ? NextDirection(backwards) : backwards;
        const bool changesAgain = changesDirection && ReversesEachTime();
        PlayEndlessly(nextBackwards, changesAgain);
    };
    movement->OnComplete = {this, playNext};
}

SCRIPT_CLASS(CCTweener) {
    exports.Function<&CCTweener::PlayForward>();
    exports.Function<&CCTweener::PlayReverse>();
    exports.Property<&CCTweener::style>();
}

}  // namespace Quillory
