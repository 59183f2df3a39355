#pragma once

#include <memory>
#include <span>

namespace Quillory {

/// Makes the game's voices audible. When a voice ends depends on the game's clock, not on the speaker. Without a sound
/// card, the speaker is silent, and looks for a card every few seconds. Only one speaker may exist at a time.
class Speaker {
public:
    /// Sample rate of a loopback speaker, in frames per second.
    static constexpr int kLoopbackRate = 44'100;

    static std::unique_ptr<Speaker> Open();
    /// Creates a speaker that mixes into memory on request.
    static std::unique_ptr<Speaker> OpenLoopback();
    ~Speaker();

    /// Starts, updates and ends the audible sounds. Call this once per frame.
    void Follow();
    /// Loopback only: fills `samples` with the next output, alternating between left and right.
    void Mix(std::span<float> samples);

private:
    struct State;
    explicit Speaker(std::unique_ptr<State> state);
    void FindCard();

    std::unique_ptr<State> mState;
    /// When to look for a sound card again, in the game's unscaled time.
    double mNextLook = 0;
};

}  // namespace Quillory
