/*
 * Rounds floats by scaling them, rounding to an integer and, where a float is needed, scaling
 * back. Most functions share `ConvertFloat2Int32`, while `Round4EF` and `RoundOffPosition` avoid
 * its 32-bit result. Angles are first brought into one turn.
 */
#include "battle/SyncRounding.h"

#include "engine/math/Numbers.h"
#include "protocol/messages/Common.h"

namespace Quillory {

namespace {

float RoundTo(float value, float mul, float unit) {
    // `unit` must be the reciprocal of `mul`. For example, 0.0025 times 1000 is 2.5, which becomes
    // 2 and then 0.002.
    return static_cast<float>(ConvertFloat2Int32(value, mul)) * unit;
}

Vector3 RoundTo(const Vector3& value, float mul, float unit) {
    return {RoundTo(value.x, mul, unit), RoundTo(value.y, mul, unit), RoundTo(value.z, mul, unit)};
}

float NormalizeAngle(float degrees) {
    float angle = std::fmod(degrees, 360.0f);
    if (angle < 0) angle += 360.0f;
    // Adding 360 to a tiny negative angle such as -0.000001 gives exactly 360 in single precision;
    // this turns it into 0.
    return std::fmod(angle, 360.0f);
}

}  // namespace

uint32_t ConvertFloat2Int(float value, float mul) {
    return static_cast<uint32_t>(ConvertFloat2Int32(value, mul));
}

int32_t ConvertFloat2Int32(float value, float mul) {
    return RoundToInt(value * mul);
}

int32_t ConvertEulerAngleY2Int(const Vector3& eulerAngles, float mul) {
    return ConvertFloat2Int32(NormalizeAngle(eulerAngles.y), mul);
}

void ConvertEulerAngleXY2UInt(const Vector3& eulerAngles, PbProtocol::vector2_uint& result, float mul) {
    const float pitch = NormalizeAngle(eulerAngles.x);
    // With `mul` 100000, a pitch of 0.000009 would otherwise be rounded from 0.9 to 1.
    result.x = pitch < 0.00001 ? 0 : ConvertFloat2Int(pitch, mul);
    result.y = ConvertFloat2Int(NormalizeAngle(eulerAngles.y), mul);
}

float RoundTimeStamp(float seconds) {
    return RoundTo(seconds, 1000, 0.001f);
}

float Round3EF(float value) {
    return RoundTo(value, 1000, 0.001f);
}

double Round4EF(double value) {
    return RoundHalfEven(value * 10000) * 0.0001;
}

Vector3 Round2EF(const Vector3& position) {
    return RoundTo(position, 100, 0.01f);
}

Vector3 RoundOffFoward(const Vector3& forward) {
    return RoundTo(forward, 1000, 0.001f);
}

Vector3 RoundOffVelocity(const Vector3& velocity) {
    return RoundTo(velocity, 1000, 0.001f);
}

Vector3 RoundOffPosition(const Vector3& position) {
    // The product must stay single precision: 1.2345f gives exactly 1234.5 and thus 1234, whereas
    // a double product would be slightly larger and give 1235.
    const auto round = [](float c) { return static_cast<float>(RoundHalfEven(c * 1000.0f)) * 0.001f; };
    return {round(position.x), round(position.y), round(position.z)};
}

}  // namespace Quillory
