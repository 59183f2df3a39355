#pragma once

namespace Quillory {

/// The start of a match's last phase: a tip, a voice in place of the music, and then the music again, faster.
class ShowdownMusic {
public:
    void Begin();
    /// Starts the faster music when it is due; called in each frame.
    void Update();

private:
    /// The real time in seconds at which the music gets faster; 0 while none is due.
    double startPlayFastBGMusic = 0;
};

}  // namespace Quillory
