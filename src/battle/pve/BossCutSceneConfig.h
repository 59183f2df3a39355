#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The entrance of a boss: the cutscene that introduces it.
struct BossCutSceneConfig {
    std::string m_kBossName, m_kBossDescription;
    Vector3 m_kScale = Vector3::One();
    Color32 m_kBossBGColor;
    int32_t m_kBossActorTblId = 0;
    /// When the boss appears, in seconds on the logic clock.
    int32_t m_kBossBornLogicTime = 0;
    /// Whether the boss has an entrance. False if its text in the level's row is malformed.
    bool hasEntrance = false;
};

}  // namespace Quillory
