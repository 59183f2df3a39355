#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Quillory {

/// The entrance of one boss of a level.
struct BossCutSceneConfig {
    std::string m_kBossName, m_kBossDescription;
    Vector3 m_kScale = Vector3::One();
    Color32 m_kBossBGColor;
    int32_t m_kBossActorTblId = 0;
    /// When the boss comes, in seconds of the logic clock.
    int32_t m_kBossBornLogicTime = 0;
    /// Whether the boss has an entrance: false for one whose text is broken.
    bool isStaged = false;
};

}  // namespace Quillory
