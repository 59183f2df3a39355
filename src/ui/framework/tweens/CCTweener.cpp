#include "ui/framework/tweens/CCTweener.h"

#include "core/lua/binding/ScriptExport.h"

namespace Quillory {

void CCTweener::Start() {
    IsAllreadyRunning = true;
    if (IsStartRun) PlayForward();
}

void CCTweener::Play(bool backwards) {
    switch (style) {
        case Style::Once: StartLeg(backwards); break;
        case Style::Loop: Chain(backwards, false); break;
        case Style::Repeatedly: StartLeg(WayBack(backwards)); break;
        case Style::PingPong: Chain(backwards, true); break;
    }
}

void CCTweener::Chain(bool backwards, bool turns) {
    const auto leg = StartLeg(backwards);
    if (!leg) return;
    leg->OnComplete = {this, [=, this] { Chain(turns ? WayBack(backwards) : backwards, turns && Alternates()); }};
}

SCRIPT_CLASS(CCTweener) {
    exports.Function<&CCTweener::PlayForward>();
    exports.Function<&CCTweener::PlayReverse>();
    exports.Property<&CCTweener::style>();
}

}  // namespace Quillory
