#pragma once

#include "engine/scene/Component.h"
#include "engine/scene/Methods.h"

namespace Quillory {

class ActorView;
class PVEActorView;

/// Beside the animator of a character model: what its clips call.
class AnimatorEventListener final : public Component {
public:
    Ref<ActorView> actorView;
    Ref<PVEActorView> monsterView;

    METHODS(AnimatorEventListener, OnFootEvent, OnGround, StartDizzy, DizzyEnd, PlayAudio)

    void OnFootEvent();
    void OnGround();
    void StartDizzy();
    void DizzyEnd();
    /// Plays a voice. One such voice speaks at a time, of all actors.
    void PlayAudio(int32_t audioId);
};

}  // namespace Quillory
