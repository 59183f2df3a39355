#include "battle/movement/sync/CompressionUtility.h"

#include "battle/movement/sync/LossyCompressionUtil.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"

namespace Quillory {

namespace CompressionUtility {

namespace {

// Layout of a packed rotation: the upper two bits contain the index of the largest component (0 to 3 for x, y, z and
// w), which can be calculated from the others because the quaternion's length is 1. The components that follow it, in
// 10 bits each, come next. After w comes x again: if z is the largest component, the order is w, x, y.

/// Minimum of a packed quaternion component, and the difference between its maximum and minimum. The largest component
/// isn't packed.
constexpr float minimum = -0.70710653f, delta = 1.4142131f;
constexpr uint32_t maxIntegerValue = 1023;
constexpr float maxIntegerValueF = 1023;

}  // namespace

uint32_t CompressQuaternion(const Quaternion& rotation) {
    if (rotation == Quaternion()) return 0;
    const float parts[] = {rotation.x, rotation.y, rotation.z, rotation.w};
    uint32_t largest = 0;
    for (uint32_t i = 1; i < 4; ++i) {
        if (std::abs(parts[i]) > std::abs(parts[largest])) largest = i;
    }
    // The receiver assumes that the largest component is positive. A quaternion and its negation are the same rotation.
    const float sign = parts[largest] >= 0 ? 1.0f : -1.0f;
    uint32_t packed = largest;
    for (uint32_t i = 1; i < 4; ++i) {
        const float share = Clamp01((sign * parts[(largest + i) % 4] - minimum) / delta);
        packed = packed << 10 | static_cast<uint32_t>(ToInt(std::floor(share * maxIntegerValueF + 0.5f)));
    }
    return packed;
}

Quaternion DecompressQuaternion(uint32_t Value) {
    if (Value == 0) return {};
    // The upper two bits are the index of the largest component. The other three follow in 10 bits each.
    const uint32_t largest = Value >> 30;
    float parts[4];
    float squaredRest = 1;
    for (uint32_t i = 1; i < 4; ++i) {
        const uint32_t shift = 30 - 10 * i;
        const uint32_t bits = Value >> shift & maxIntegerValue;
        // 0 stands for `minimum`, and `maxIntegerValue` for `minimum + delta`.
        const float part = static_cast<float>(bits) / maxIntegerValueF * delta + minimum;
        // After w (3) comes x (0).
        const uint32_t component = (largest + i) % 4;
        parts[component] = part;
        squaredRest -= part * part;
    }
    if (squaredRest < 0) {
        Debug::LogWarning("Quaternion Decompression Failed NaN!! Valus is {0}", Value);
        return {};
    }
    parts[largest] = std::sqrt(squaredRest);
    return {parts[0], parts[1], parts[2], parts[3]};
}

bool TestCompressionSkillState() {
    int32_t actionID = 0, inputDirType = 0, exitActionId = 0;
    DecompressSkillState(CompressSkillState(60, 5, 170), actionID, inputDirType, exitActionId);
    return actionID == 60 && inputDirType == 5 && exitActionId == 170;
}

bool TestCompression() {
    using namespace LossyCompressionUtil;
    const Quaternion rotation = Quaternion::Euler(10, 10, 30);
    const Vector3 position{-5.145f, 7.812f, 21.765f}, velocity{2.5f, 15, -10};
    // The three ranges contain 12,800, 960 and 720 values. An angle is packed in half degrees: -120.15° is about 240°.
    return Dot(DecompressQuaternion(CompressQuaternion(rotation)), rotation) > 0.9999f &&
           BitsRequired(-6400, 6399) == 14 && BitsRequired(-480, 479) == 10 && BitsRequired(0, 719) == 10 &&
           Distance(RestorePositionVector3(QuantizedPositionVector3(position)), position) < 0.03f &&
           RestoreVelocityVector3(QuantizedVelocityVector3(velocity)) == velocity && QuantizedYawDeg(-120.15f) == 480;
}

}  // namespace CompressionUtility

}  // namespace Quillory
