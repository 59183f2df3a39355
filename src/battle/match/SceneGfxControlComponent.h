#pragma once

#include <vector>

#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Where a monster is about to appear.
struct PVEBornInfo {
    Vector3 position;
    bool isBoss = false;
    int32_t actorId = 0;
};

/// Plays the effects with which monsters appear, in the frame after they were placed; on the scene entity.
class SceneGfxControlComponent final : public IComponent {
public:
    std::vector<PVEBornInfo> pveBornInfos;

    /// Queues the effect of a birth; does nothing at a quality without these effects.
    void AddMonsterBornInfo(const Vector3& position, bool isBoss);
    /// Replaces the effects that wait by those of the message, each set on the ground.
    void SetMonsterBornInfo(const PbProtocol::Battle2CPVEBornInfoNotify& notify);
    void ShowBornGfx(GameEntity& entity);
    /// The asset path of the effect; empty when the config names none.
    static std::string GetPath(bool isBoss, bool isNormal);
};

}  // namespace Quillory
