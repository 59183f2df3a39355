#pragma once

namespace Quillory {

/// Announces the last phase of a match with a message and a voice line, then restarts the music at a higher speed.
class ShowdownMusic {
public:
    void Begin();
    /// Must be called every frame. Starts the faster music when it is due.
    void Update();

private:
    /// Real time in seconds at which the faster music starts; 0 if none is scheduled.
    double startPlayFastBGMusic = 0;
};

}  // namespace Quillory
