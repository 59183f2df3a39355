#pragma once

#include <string>
#include <string_view>

#include "ecs/world/GameEntity.h"

namespace Quillory {

class MeshAnimator;
class Transform;

/// Plays the baked animations of a monster of the crowd. If the model has no `MeshAnimator`, all calls do nothing.
class MeshAnimatorComponent final : public IComponent {
public:
    /// Uses the first mesh animator on or below `root`, and starts the run animation.
    void SetAnimator(Transform* root);

    /// Returns whether the clip is playing. False while it is paused.
    bool IsPlaying(std::string_view name) const;
    /// Returns whether the clip is the current one and hasn't finished its first loop.
    bool IsInFirstLoop(std::string_view name) const { return IsCurrent(name) && !mFinished; }
    /// Plays the clip from its start at normal speed. Does nothing if it is already the current one.
    void Play(std::string_view name);
    /// Plays the clip at the current speed. Cancels the queued clip.
    void PlayDirectAnim(std::string_view name);
    /// Plays the death animation at the current speed, and cancels the queued clip. Returns false if the model has no
    /// `MeshAnimator`.
    bool PlayDeadAnimDirect();
    /// Changes the speed so that the death animation lasts `motionTime` seconds.
    void ScaleDeadAnimSpeed(float motionTime);
    /// Plays the animation of a body flying through the air. If a hurt animation is playing, waits for it to end.
    void PlayDeadFlyAnimation();
    void PlayDeadFallAnimation();
    void PauseAnimator(bool pause);

    void InternalDestroy() override;

private:
    bool IsCurrent(std::string_view name) const;
    void Switch(std::string_view name);
    void OnAnimationFinished(const std::string& clip);

    Ref<MeshAnimator> actorMeshAnimator;
    std::string pendingAnimName;
    bool mFinished = false;
};

}  // namespace Quillory
