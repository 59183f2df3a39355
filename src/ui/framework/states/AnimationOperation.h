#pragma once

#include "core/lua/binding/ScriptFunction.h"
#include "ui/framework/states/AnimationData.h"

namespace Quillory {

/// The opening and closing sequences of a window or panel. Starting one stops the other. Once set, a callback is called
/// each time its sequence finishes, but not when the sequence is stopped.
class AnimationOperation final : public Component {
public:
    using Entries = std::vector<Ref<AnimationData>>;

    float openDelay = 0, closeDelay = 0;
    float openSpeed = 1, closeSpeed = 1;
    Entries openAnimationData, closeAnimationData;

    FIELDS(AnimationOperation, openDelay, closeDelay, openSpeed, closeSpeed, openAnimationData, closeAnimationData)

    void PlayOpenAnimation();
    void PlayOpenAnimation(const OwnedDelegate<void()>& callback);
    void PlayCloseAnimation();
    void PlayCloseAnimation(const OwnedDelegate<void()>& callback);
    void PlayCloseAnimation(const ScriptFunction& callback);
    void StopOpenAnimation();
    void StopCloseAnimation();
    /// Returns whether the sequence has finished or was never played. Returns false if it was stopped.
    bool isOpenAnimationStop() const { return mOpen.finished; }
    bool isCloseAnimationStop() const { return mClose.finished; }

    static void InitAnimation(const Entries& entries);
    static void ResetAnimation(const Entries& entries);

protected:
    void Update() override;

private:
    struct Sequence {
        /// Whether all entries have ended. Also true if the sequence was never played.
        bool finished = true;
        bool running = false;
        /// Seconds since the sequence was started.
        float clock = 0;

        void Begin(const Entries& entries);
        /// Advances the sequence by one frame. Returns true in the frame in which it finishes. If `loopsIndependently`
        /// is false, a looping entry only restarts while all entries before it in the list have ended.
        bool Advance(const Entries& entries, float delay, float speed, bool loopsIndependently);
    };

    Sequence mOpen, mClose;
    Delegate<void()> m_CloseCallbak, m_CloseActionCallbak, m_OpenActionCallbak;
};

}  // namespace Quillory
