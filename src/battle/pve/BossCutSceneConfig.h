#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// Settings for the cutscene that introduces a boss.
struct BossCutSceneConfig {
    std::string m_kBossName, m_kBossDescription;
    Vector3 m_kScale = Vector3::One();
    Color32 m_kBossBGColor;
    int32_t m_kBossActorTblId = 0;
    /// Time at which the boss appears, in seconds on the logic clock.
    int32_t m_kBossBornLogicTime = 0;
    /// Whether the boss has a cutscene. False if its entry in the level's table row is malformed.
    bool hasEntrance = false;
};

}  // namespace Quillory
