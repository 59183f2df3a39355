#pragma once

#include <array>

#include "ecs/world/GameComponents.h"

namespace Quillory {

struct LocalDamageInfo {
    int32_t damage = 0;
    uint64_t dstIndex = 0;
    /// Colour level of the damage number, as returned by `GetDamageTextColor`.
    int32_t colorIndex = 0;
    int32_t bulletId = 0;
};

/// Queue of damage numbers to show above a monster.
class LocalDamageInfoComponent final : public IComponent {
public:
    static constexpr int32_t MAX_COUNT = 32;

    /// Adds a damage number to the queue. Does nothing if the queue already contains `MAX_COUNT` numbers.
    void AddData(uint64_t dstIndex, int32_t damageNum, int32_t colorIndex, int32_t bullet);
    /// Shows the newest number, and removes it from the queue.
    void ConsumeData();
    int32_t GetCount() const { return nCurCount; }
    /// Returns the bullet ID of the newest queued number or, if the queue is empty, of the last number shown.
    int32_t GetLastBulletId() const { return damageDatas[nCurCount > 0 ? nCurCount - 1 : 0].bulletId; }

private:
    std::array<LocalDamageInfo, MAX_COUNT> damageDatas;
    int32_t nCurCount = 0;
};

}  // namespace Quillory
