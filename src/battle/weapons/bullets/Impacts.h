#pragma once

#include <span>
#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Helpers for the impacts of bullets and grenades.
namespace Impacts {

/// Returns whether this client reports the owner's hits. True for the local player and for bots.
inline bool ReportsHitsOf(const GameEntity* owner) {
    return owner && (owner->isLocalPlayer() || owner->isAI());
}

/// Plays a sound, unless `clipId` is 0. If `owner` is null, the sound is played as if a remote player caused it.
void PlaySound(int32_t clipId, const Vector3& position, const GameEntity* owner);
/// Shows an effect that ends on its own. Does nothing if the path is empty.
void ShowEffect(const std::string& path, const Vector3& position, const GameEntity* owner);

/// Keeps a copy of the actors found by a query, because the next query overwrites the result. Reuse the object to avoid
/// allocations.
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
