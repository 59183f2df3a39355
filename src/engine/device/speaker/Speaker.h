#pragma once

#include <memory>
#include <span>

namespace Quillory {

/// Makes the voices heard. It only follows them: whether a sound still plays is a matter of the game's clock.
/// One at a time.
class Speaker {
public:
    /// Frames a second of a loop-back speaker.
    static constexpr int kLoopbackRate = 44'100;

    /// None, and one log line, without a sound card.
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

    std::unique_ptr<State> mState;
};

}  // namespace Quillory
