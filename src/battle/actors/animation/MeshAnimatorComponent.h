#pragma once

#include <string>
#include <string_view>

#include "ecs/world/GameEntity.h"

namespace Quillory {

class MeshAnimator;
class Transform;

/// The baked animation of a monster in a crowd. Without a player nothing happens.
class MeshAnimatorComponent final : public IComponent {
public:
    /// Takes the first player at or below the model's root, and lets it run.
    void SetAnimator(Transform* root);

    /// Whether that clip plays; also false while it is paused.
    bool IsPlaying(std::string_view name) const;
    /// Whether that clip is the current one and has not reached its end yet.
    bool IsInFirstLap(std::string_view name) const { return IsCurrent(name) && !mFinished; }
    /// Plays the clip from its start and at the usual speed, unless it is the current one.
    void Play(std::string_view name);
    /// These two drop the clip that waits, and leave the speed alone.
    void PlayDirectAnim(std::string_view name);
    bool PlayDeadAnimDirect();
    /// Makes the animation of the death last so many seconds.
    void ScaleDeadAnimSpeed(float motionTime);
    /// Plays the flight of a death, after the flinch, if that plays.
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
