#pragma once

#include <array>

#include "ecs/world/GameComponents.h"

namespace Quillory {

struct LocalDamageInfo {
    int32_t damage = 0;
    uint64_t dstIndex = 0;
    /// Colour of the damage number, as returned by `PVE2GamePlayConstant::GetDamageTextColor`.
    int32_t colorIndex = 0;
    int32_t bulletId = 0;
};

/// Queue of damage numbers to show above a monster.
class LocalDamageInfoComponent final : public IComponent {
public:
    static constexpr int32_t MAX_COUNT = 32;

    /// Adds a damage number to the queue. Does nothing if the queue already contains `MAX_COUNT` numbers.
    void AddData(uint64_t dstIndex, int32_t damageNum, int32_t colorIndex, int32_t bullet);
    /// Shows the newest damage number, and removes it from the queue.
    void ConsumeData();
    int32_t GetCount() const { return nCurCount; }
    /// Returns the ID of the bullet that has caused the newest damage number in the queue. If the queue is empty, uses
    /// the last number that was shown.
    int32_t GetLastBulletId() const { return damageDatas[nCurCount > 0 ? nCurCount - 1 : 0].bulletId; }

private:
    std::array<LocalDamageInfo, MAX_COUNT> damageDatas;
    int32_t nCurCount = 0;
};

}  // namespace Quillory
