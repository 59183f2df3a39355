#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// An effect that shows where a monster is about to appear.
struct PVEBornInfo {
    Vector3 position;
    bool isBoss = false;
    int32_t actorId = 0;
};

/// Plays the effects for monsters that are about to appear. Attached to the scene entity.
class SceneGfxControlComponent final : public IComponent {
public:
    std::vector<PVEBornInfo> pveBornInfos;

    /// Queues an effect that shows where one monster is about to appear. Does nothing if such effects are disabled at
    /// the current quality level.
    void AddMonsterBornInfo(const Vector3& position, bool isBoss);
    /// Replaces the queued effects with those from the message, and moves their positions to the ground.
    void SetMonsterBornInfo(const PbProtocol::Battle2CPVEBornInfoNotify& notify);
    void ShowBornGfx(GameEntity& entity);
    /// Returns the asset path of the effect for a monster, or an empty string if the config contains none.
    static std::string GetPath(bool isBoss, bool isNormal);
};

}  // namespace Quillory
