#pragma once

#include <span>
#include <vector>

#include "ecs/world/GameEntity.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// What bullets and grenades share when they strike.
namespace Impacts {

/// Whether this client reports the hits of what he has fired: those of the local player and of bots.
inline bool AreReportedHere(const GameEntity* owner) {
    return owner && (owner->isLocalPlayer() || owner->isAI());
}

/// Plays a sound; none for the clip 0. Without an owner it counts as another player's.
void PlaySound(int32_t clipId, const Vector3& position, const GameEntity* owner);
/// Shows an effect that ends by itself; none for an empty path.
void ShowEffect(const std::string& path, const Vector3& position, const GameEntity* owner);

/// The actors that a query has found, safe from the queries that follow. Keeps its memory from use to use.
class Targets {
public:
    const std::vector<EntityRef>& Keep(std::span<const EntityRef> found) {
        mKept.assign(found.begin(), found.end());
        return mKept;
    }

private:
    std::vector<EntityRef> mKept;
};

}  // namespace Impacts

}  // namespace Quillory
