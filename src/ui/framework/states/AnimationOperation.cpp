#include "ui/framework/states/AnimationOperation.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/scene/ComponentClass.h"
#include "engine/time/Time.h"

namespace Quillory {

void AnimationOperation::PlayOpenAnimation() {
    StopCloseAnimation();
    mOpen.Begin(openAnimationData);
}

void AnimationOperation::PlayOpenAnimation(const OwnedDelegate<void()>& callback) {
    m_OpenActionCallbak = callback;
    PlayOpenAnimation();
}

void AnimationOperation::PlayCloseAnimation() {
    StopOpenAnimation();
    mClose.Begin(closeAnimationData);
}

void AnimationOperation::PlayCloseAnimation(const OwnedDelegate<void()>& callback) {
    m_CloseActionCallbak = callback;
    PlayCloseAnimation();
}

void AnimationOperation::PlayCloseAnimation(const ScriptFunction& callback) {
    m_CloseCallbak = ToDelegate<void()>(callback);
    PlayCloseAnimation();
}

void AnimationOperation::StopOpenAnimation() {
    mOpen.running = false;
    ResetAnimation(openAnimationData);
}

void AnimationOperation::StopCloseAnimation() {
    mClose.running = false;
    ResetAnimation(closeAnimationData);
}

void AnimationOperation::InitAnimation(const Entries& entries) {
    for (const Ref<AnimationData>& entry : entries) {
        if (entry) entry->Init();
    }
}

void AnimationOperation::ResetAnimation(const Entries& entries) {
    for (const Ref<AnimationData>& entry : entries) {
        if (entry) entry->Reset();
    }
}

// Advances the animations for opening and closing, and calls the callbacks of those that end.
void AnimationOperation::Update() {
    // While opening, each looping entry restarts as soon as it has ended. While closing, it also waits until the
    // entries before it in the list have ended.
    const bool hasOpened = mOpen.Advance(openAnimationData, openDelay, openSpeed, /*loopsIndependently=*/true);
    if (hasOpened) m_OpenActionCallbak();
    // The callback may have destroyed this component.
    if (!Alive()) return;
    const bool hasClosed = mClose.Advance(closeAnimationData, closeDelay, closeSpeed, /*loopsIndependently=*/false);
    if (hasClosed) {
        // The first callback was set by a script, the second one by C++ code.
        m_CloseCallbak();
        m_CloseActionCallbak();
    }
}

void AnimationOperation::Sequence::Begin(const Entries& entries) {
    *this = {.finished = false, .running = true};
    InitAnimation(entries);
    ResetAnimation(entries);
}

bool AnimationOperation::Sequence::Advance(const Entries& entries, float delay, float speed, bool loopsIndependently) {
    if (!running) return false;
    clock += Time::DeltaTime();
    if (clock < delay) return false;

    // `finished` becomes false at the first entry that hasn't ended. Looping entries never end.
    finished = true;
    for (const Ref<AnimationData>& entry : entries) {
        if (!entry) continue;
        entry->Play(clock, speed, delay);
        // `isStop` also makes a looping entry restart, so it matters whether it is called.
        const bool checksEntry = finished || loopsIndependently;
        if (checksEntry && !entry->isStop()) finished = false;
    }
    running = !finished;
    // Stop the entries, so that they can be played again.
    if (finished) ResetAnimation(entries);
    return finished;
}

REGISTER_COMPONENT(AnimationOperation)

SCRIPT_CLASS(AnimationOperation) {
    using Self = AnimationOperation;
    exports.Function<Overload<void()>(&Self::PlayOpenAnimation)>("PlayOpenAnimation");
    exports.Function<Overload<void(const OwnedDelegate<void()>&)>(&Self::PlayOpenAnimation)>("PlayOpenAnimation");
    exports.Function<Overload<void(const ScriptFunction&)>(&Self::PlayCloseAnimation)>("PlayCloseAnimation");
    exports.Function<&Self::StopOpenAnimation>();
    exports.Function<&Self::StopCloseAnimation>();
    exports.Function<&Self::isOpenAnimationStop>();
    exports.Function<&Self::isCloseAnimationStop>();
}

}  // namespace Quillory
