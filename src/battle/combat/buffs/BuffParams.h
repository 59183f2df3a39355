#pragma once

#include <span>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

/// Returns the buff's table row. Null if the ID is unknown.
const PbProtocol::BuffInfosData* BuffRow(int32_t buffId);
/// Returns the numbers in the buff's `buff_params` column, one list per level. Null if the row or the column doesn't
/// exist. Non-numeric values become 0. The result is cached until the program ends.
const std::vector<std::vector<float>>* BuffNumbers(int32_t buffId);

/// The parameters of a buff for one level. The getters return 0 for missing parameters.
struct BuffEntry {
    std::span<const float> numbers;

    float AsFloat(size_t index) const { return index < numbers.size() ? numbers[index] : 0; }
    int32_t AsInt(size_t index) const;
};

// The meaning of the parameters depends on the kind of buff. Each struct below names them for one kind.

struct BuffAutoAimParams {
    float maxDistance = 0, maxAttractionSpeed = 0;
    int32_t hitHeadWeight = 0, maxShootDistance = 0;

    static BuffAutoAimParams Of(BuffEntry entry) {
        return {entry.AsFloat(0), entry.AsFloat(1), entry.AsInt(2), entry.AsInt(3)};
    }
};

struct BuffBulletParams {
    /// Always 0, because buffs have no parameter for it.
    float bulletRadius = 0;
    /// Seconds between shots.
    float fireInterval = 0;
    int32_t bulletCount = 0;
    float explosiveRadius = 0, searchTargetRadius = 0;

    static BuffBulletParams Of(BuffEntry entry) {
        return {0, entry.AsFloat(1), entry.AsInt(2), entry.AsFloat(3), entry.AsFloat(0)};
    }
};

struct BuffBulletParams2 {
    float fireInterval = 0;
    int32_t bulletCount = 0, repeatCount = 0;

    static BuffBulletParams2 Of(BuffEntry entry) { return {entry.AsFloat(0), entry.AsInt(2), entry.AsInt(1)}; }
};

struct BuffParams {
    float radius = 0, interval = 0;

    static BuffParams Of(BuffEntry entry) { return {entry.AsFloat(0), entry.AsFloat(1)}; }
};

struct BuffParamsMainWeapon {
    int32_t weaponSkinId = 0;

    static BuffParamsMainWeapon Of(BuffEntry entry) { return {entry.AsInt(0)}; }
};

}  // namespace Quillory
