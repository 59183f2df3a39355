#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Base class of views: components on an entity's model that control its health bar, shadow or footsteps, for example.
/// Models are pooled, so a view is reused for one entity after another.
class EntityView : public Component {
public:
    /// Whether the view has an entity. True from `Init` to `Uinit`.
    bool isActive = false;

    /// Resets the view before the model returns to its pool. Undoes all changes that were made for the entity. Can also
    /// be called if the view has no entity.
    virtual void Uinit() = 0;
    uint64_t OwnerIndex() const { return _ownerIndex; }

protected:
    /// Called by `Init`. Stores the entity that the view belongs to. Returns false if the entity is null or destroyed.
    bool TrySetOwner(GameEntity* entity);
    void ClearOwner();
    bool IsOwnerIndex(int32_t index) const { return index == static_cast<int32_t>(_ownerIndex); }
    bool OwnerIsLocalPlayer() const { return _owner && _owner->isLocalPlayer(); }
    bool OwnerIsOnGround() const;

    /// Called before a footstep is played. Returns false if the last one was less than 0.1 s of real time ago, or if
    /// the battle is paused.
    bool TryStartFootstepCooldown();
    /// Plays a sound from the music table at the position of the model. Set `other` if another player makes the sound.
    void PlaySound(int32_t musicId, bool other = false) const;

    /// Shows a part of the model, or hides it by moving it far away. Does nothing if `part` is null.
    static void ShowPart(SceneObject* part, bool visible);
    template <class Part>
    static void ShowPart(const Ref<Part>& part, bool visible) {
        if constexpr (std::is_same_v<Part, SceneObject>) ShowPart(part.Get(), visible);
        else ShowPart(part ? &part->Object() : nullptr, visible);
    }

    void OnDestroy() override;

    EntityRef _owner;
    uint64_t _ownerIndex = 0;

private:
    /// Real time of the last footstep in seconds.
    double dt = -1;
};

}  // namespace Quillory
