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
        case Style::Loop: Chain(backwards, false); break;
        case Style::Repeatedly: StartMovement(NextDirection(backwards)); break;
        case Style::PingPong: Chain(backwards, true); break;
    }
}

void CCTweener::Chain(bool backwards, bool reverses) {
    const auto movement = StartMovement(backwards);
    if (!movement) return;
    movement->OnComplete = {
        this, [=, this] { Chain(reverses ? NextDirection(backwards) : backwards, reverses && ReversesEachTime()); }};
}

SCRIPT_CLASS(CCTweener) {
    exports.Function<&CCTweener::PlayForward>();
    exports.Function<&CCTweener::PlayReverse>();
    exports.Property<&CCTweener::style>();
}

}  // namespace Quillory
