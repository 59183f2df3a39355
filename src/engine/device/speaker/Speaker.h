#pragma once

#include <memory>
#include <span>

namespace Quillory {

/// Plays the game's voices through the sound card. The game's clock decides when a voice ends, not the speaker. If
/// there is no sound card, the speaker is silent, and looks for one every few seconds. Only one speaker may exist at a
/// time.
class Speaker {
public:
    /// Sample rate of the output of `Mix`, in hertz.
    static constexpr int kLoopbackRate = 44'100;

    static std::unique_ptr<Speaker> Open();
    /// Creates a speaker for tests, which doesn't use a sound card. To get its output, call `Mix`.
    static std::unique_ptr<Speaker> OpenLoopback();
    ~Speaker();

    /// Starts, updates and ends the audible sounds. Call this once per frame.
    void Update();
    /// Fills `samples` with the next part of the output, in interleaved stereo. Only for speakers from `OpenLoopback`.
    void Mix(std::span<float> samples);

private:
    struct State;
    explicit Speaker(std::unique_ptr<State> state);
    /// Tries to open the default sound card. Does nothing if the last attempt was less than three seconds ago.
    void FindCard();

    std::unique_ptr<State> mState;
    /// When to look for a sound card again, in unscaled game time.
    double mNextSearch = 0;
};

}  // namespace Quillory
