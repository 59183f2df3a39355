#pragma once

#include "ecs/world/GameEntity.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

/// Base of the components on a pooled model that serve one entity after another.
class EntityView : public Component {
public:
    /// Whether the view serves an entity: from `Init` to `Uinit`.
    bool isActive = false;

    /// Undoes all that the last owner has left; also right for a view that has none.
    virtual void Uinit() = 0;
    uint64_t OwnerIndex() const { return _ownerIndex; }

protected:
    /// Takes the entity as the owner. False for one that is none or destroyed.
    bool TakeOwner(GameEntity* entity);
    void DropOwner();
    bool IsOwnerIndex(int32_t index) const { return index == static_cast<int32_t>(_ownerIndex); }
    bool OwnerIsLocalPlayer() const { return _owner && _owner->isLocalPlayer(); }
    bool OwnerIsOnGround() const;

    /// Whether a footstep may sound: at most once in 0.1 real seconds, with an owner and while the battle runs.
    bool TakeFootstep();
    /// Plays a row of the music table at the view's place. `other` asks for the form in which one hears others.
    void PlaySound(int32_t musicId, bool other = false) const;

    /// Moves a part out of sight and back; does nothing for one that the template lacks.
    static void ShowPart(SceneObject* part, bool shown);
    template <class Part>
    static void ShowPart(const Ref<Part>& part, bool shown) {
        if constexpr (std::is_same_v<Part, SceneObject>) ShowPart(part.Get(), shown);
        else ShowPart(part ? &part->Object() : nullptr, shown);
    }

    void OnDestroy() override;

    EntityRef _owner;
    uint64_t _ownerIndex = 0;

private:
    /// The real time of the last footstep in seconds.
    double dt = -1;
};

}  // namespace Quillory
