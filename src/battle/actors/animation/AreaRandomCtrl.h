#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/Methods.h"

namespace Quillory {

/// An effect whose animated parts open one after another, and later close in the same order.
class AreaRandomCtrl final : public Component {
public:
    /// `lifetime`: seconds until the effect returns to its pool. `disappearTime`: seconds until its parts start to
    /// close. 0 disables the timer.
    float lifetime = 0, disappearTime = 0;
    std::vector<Ref<Animation>> animations;
    /// The effect's parts.
    std::vector<Ref<Transform>> transforms;
    /// Position of each part relative to the effect. A small random offset is added.
    std::vector<Vector3> vector3s;
    /// Pool path of the effect.
    std::string realtivePath;
    /// Delay in seconds between one part and the next.
    float waitTime = 0.1f;

    FIELDS(AreaRandomCtrl, lifetime, disappearTime, animations, transforms, vector3s, realtivePath, waitTime)
    METHODS(AreaRandomCtrl, Stop, Destroy)

    void Play();
    void Stop();
    void Pause();
    void Destroy();

private:
    void StartSequence(const char* clip);
    Routine PlayOneByOne(const char* clip);

    RoutineHandle mSequence;
};

}  // namespace Quillory
