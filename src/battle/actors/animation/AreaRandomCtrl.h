#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/Methods.h"

namespace Quillory {

/// An effect that consists of several animated parts. The parts appear one after another, and later disappear in the
/// same order.
class AreaRandomCtrl final : public Component {
public:
    /// Seconds until the effect returns to its pool (`lifetime`), and until the first part disappears
    /// (`disappearTime`). 0 means never.
    float lifetime = 0, disappearTime = 0;
    std::vector<Ref<Animation>> animations;
    /// The parts of the effect.
    std::vector<Ref<Transform>> transforms;
    /// Position of each part relative to the effect, in the order of `transforms`. A small random offset is added.
    std::vector<Vector3> vector3s;
    /// Pool path of the effect.
    std::string realtivePath;
    /// The parts' animations start one after another, at this interval in seconds.
    float waitTime = 0.1f;

    FIELDS(AreaRandomCtrl, lifetime, disappearTime, animations, transforms, vector3s, realtivePath, waitTime)
    METHODS(AreaRandomCtrl, Stop, Destroy)

    void Play();
    void Stop();
    void Pause();
    void Destroy();

private:
    /// Moves the parts to their positions. Does nothing if the number of positions is wrong.
    void PlaceParts();
    void StartSequence(const char* clip);
    Routine PlayOneByOne(const char* clip);

    RoutineHandle mSequence;
};

}  // namespace Quillory
