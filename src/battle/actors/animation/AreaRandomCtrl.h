#pragma once

#include "engine/animation/Animation.h"
#include "engine/scene/Methods.h"

namespace Quillory {

/// An effect of several animated parts, which open one after another and later close so.
class AreaRandomCtrl final : public Component {
public:
    /// Seconds until it goes back to its pool, and until the parts close; 0 for never.
    float lifetime = 0, disappearTime = 0;
    std::vector<Ref<Animation>> animations;
    /// The parts, and about where each stands from the effect.
    std::vector<Ref<Transform>> transforms;
    std::vector<Vector3> vector3s;
    /// The path of the effect's pool.
    std::string realtivePath;
    /// Seconds from one part to the next.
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
