#pragma once

#include <span>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

/// The buff's row; none for an unknown id.
const PbProtocol::BuffInfosData* BuffRow(int32_t buffId);
/// The row's `buff_params`, a list of numbers for each level; what is no number counts 0. None without the row or the
/// column. Lasts for the run.
const std::vector<std::vector<float>>* BuffNumbers(int32_t buffId);

/// The numbers of one level; 0 beyond their end.
struct BuffEntry {
    std::span<const float> numbers;

    float Real(size_t place) const { return place < numbers.size() ? numbers[place] : 0; }
    int32_t Whole(size_t place) const;
};

// What the numbers of a level mean to their readers.

struct BuffAutoAimParams {
    float maxDistance = 0, maxAttractionSpeed = 0;
    int32_t hitHeadWeight = 0, maxShootDistance = 0;

    static BuffAutoAimParams Of(BuffEntry entry) {
        return {entry.Real(0), entry.Real(1), entry.Whole(2), entry.Whole(3)};
    }
};

struct BuffBulletParams {
    /// Always 0: no row has it.
    float bulletRadius = 0;
    /// Seconds between two shots.
    float fireInterval = 0;
    int32_t bulletCount = 0;
    float explosiveRadius = 0, searchTargetRadius = 0;

    static BuffBulletParams Of(BuffEntry entry) {
        return {0, entry.Real(1), entry.Whole(2), entry.Real(3), entry.Real(0)};
    }
};

struct BuffBulletParams2 {
    float fireInterval = 0;
    int32_t bulletCount = 0, repeatCount = 0;

    static BuffBulletParams2 Of(BuffEntry entry) { return {entry.Real(0), entry.Whole(2), entry.Whole(1)}; }
};

struct BuffParams {
    float radius = 0, interval = 0;

    static BuffParams Of(BuffEntry entry) { return {entry.Real(0), entry.Real(1)}; }
};

struct BuffParamsMainWeapon {
    int32_t weaponSkinId = 0;

    static BuffParamsMainWeapon Of(BuffEntry entry) { return {entry.Whole(0)}; }
};

}  // namespace Quillory
