#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Methods.h"

namespace Quillory {

class ActorView;
class PVEActorView;

/// Receives the animation events of an actor's body. Attached to the object that has the animator.
class AnimatorEventListener final : public Component {
public:
    Ref<ActorView> actorView;
    Ref<PVEActorView> monsterView;

    METHODS(AnimatorEventListener, OnFootEvent, OnGround, StartDizzy, DizzyEnd, PlayAudio)

    void OnFootEvent();
    void OnGround();
    void StartDizzy();
    void DizzyEnd();
    /// Plays a voice clip. Stops the previous voice clip first, even if it is another actor's.
    void PlayAudio(int32_t audioId);
};

}  // namespace Quillory
