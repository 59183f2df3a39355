#pragma once

#include <array>

#include "ecs/world/GameComponents.h"

namespace Quillory {

struct LocalDamageInfo {
    int32_t damage = 0;
    uint64_t dstIndex = 0;
    /// The level of the number's colour, 1 to 4.
    int32_t colorIndex = 0;
    int32_t bulletId = 0;
};

/// The numbers that wait to float above a monster.
class LocalDamageInfoComponent final : public IComponent {
public:
    static constexpr int32_t MAX_COUNT = 32;

    /// Adds a number, which is dropped while `MAX_COUNT` wait.
    void AddData(uint64_t dstIndex, int32_t damageNum, int32_t colorIndex, int32_t bullet);
    /// Shows the newest number.
    void ConsumeData();
    int32_t GetCount() const { return nCurCount; }
    /// The bullet of the newest number that waits, else of the last one shown.
    int32_t GetLastBulletId() const { return damageDatas[nCurCount > 0 ? nCurCount - 1 : 0].bulletId; }

private:
    std::array<LocalDamageInfo, MAX_COUNT> damageDatas;
    int32_t nCurCount = 0;
};

}  // namespace Quillory
