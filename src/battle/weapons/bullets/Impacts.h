#pragma once

#include <span>
#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Helpers for the impacts of bullets and grenades.
namespace Impacts {

/// Whether this client reports the owner's hits. True for the local player and for bots.
inline bool ReportsHitsOf(const GameEntity* owner) {
    return owner && (owner->isLocalPlayer() || owner->isAI());
}

/// Plays a sound, unless `clipId` is 0. Without an owner, the sound is treated as that of a remote player.
void PlaySound(int32_t clipId, const Vector3& position, const GameEntity* owner);
/// Shows an effect that ends on its own. Does nothing if the path is empty.
void ShowEffect(const std::string& path, const Vector3& position, const GameEntity* owner);

/// Copies the actors found by a query, because the next query overwrites them. Reuse the object to avoid allocations.
class Targets {
public:
    const std::vector<EntityRef>& Copy(std::span<const EntityRef> found) {
        mKept.assign(found.begin(), found.end());
        return mKept;
    }

private:
    std::vector<EntityRef> mKept;
};

}  // namespace Impacts

}  // namespace Quillory
