#pragma once

#include <cstdint>
#include <span>

#include "engine/math/Quaternion.h"

namespace Quillory {

/// Packs the fields of move commands, and packs rotations into 32 bits. Values that don't fit are truncated.
namespace CompressionUtility {

inline constexpr int32_t mask_2bit = 3, mask_3bit = 7, mask_6bit = 63, mask_9bit = 511;
inline constexpr int32_t mask_17bit = 131071, mask_18bit = 262143;

constexpr int32_t CompressBuffIndexAndFixFrameMask(int32_t buffIndex, int32_t nFixFrameMask) {
    return (buffIndex & mask_17bit) << 2 | (nFixFrameMask & mask_2bit);
}

constexpr int32_t CompressSkillState(int32_t actionID, int32_t inputDirType, int32_t exitActionId) {
    return (actionID & mask_6bit) | (inputDirType & mask_3bit) << 6 | (exitActionId & mask_18bit) << 9;
}
constexpr void DecompressSkillState(int32_t mask, int32_t& actionID, int32_t& inputDirType, int32_t& exitActionId) {
    actionID = mask & mask_6bit;
    inputDirType = mask >> 6 & mask_3bit;
    exitActionId = mask >> 9 & mask_18bit;
}

/// Packs the first two actions into the `exitActionId` of a skill state.
constexpr int32_t CompressActionId(std::span<const int32_t> actionTbIds) {
    const auto id = [&](size_t i) { return i < actionTbIds.size() ? actionTbIds[i] & mask_9bit : 0; };
    return id(0) | id(1) << 9;
}

/// Packs a rotation: the index of the largest component, and the other three in 10 bits each. 0 is the identity
/// rotation.
uint32_t CompressQuaternion(const Quaternion& rotation);
/// Unpacks a rotation. Returns the identity rotation if the value is invalid.
Quaternion DecompressQuaternion(uint32_t Value);

/// Self-tests for developers: whether sample values survive packing and unpacking.
bool TestCompressionSkillState();
bool TestCompression();

}  // namespace CompressionUtility

}  // namespace Quillory
