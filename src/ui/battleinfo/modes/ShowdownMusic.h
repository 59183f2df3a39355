#pragma once

namespace Quillory {

/// The start of a match's last phase: a tip, a voice in place of the music, and then the music again, faster.
class ShowdownMusic {
public:
    void Begin();
    /// In each frame.
    void Update();

private:
    /// Seconds of real time; 0 while none is due.
    double startPlayFastBGMusic = 0;
};

}  // namespace Quillory
