#pragma once

#include <memory>
#include <span>

namespace Quillory {

/// Makes the voices heard. It only follows them: whether a sound still plays is a matter of the game's clock. Without a
/// sound card it is silent, and looks for one now and then. One at a time.
class Speaker {
public:
    /// Frames a second of a loop-back speaker.
    static constexpr int kLoopbackRate = 44'100;

    static std::unique_ptr<Speaker> Open();
    /// One that mixes into memory on request.
    static std::unique_ptr<Speaker> OpenLoopback();
    ~Speaker();

    /// Starts, moves and ends what is heard; once a frame.
    void Follow();
    /// Loop-back only: the next samples, left and right in turn.
    void Mix(std::span<float> samples);

private:
    struct State;
    explicit Speaker(std::unique_ptr<State> state);
    void FindCard();

    std::unique_ptr<State> mState;
    /// In the game's unscaled time.
    double mNextLook = 0;
};

}  // namespace Quillory
