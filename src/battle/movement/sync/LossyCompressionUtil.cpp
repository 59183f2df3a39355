#include "battle/movement/sync/LossyCompressionUtil.h"

#include "engine/math/Numbers.h"

namespace Quillory {

namespace LossyCompressionUtil {

namespace {

int32_t RoundHalfUp(float value) {
    return ToInt(std::floor(value + 0.5f));
}

Vector3Int RoundHalfUp(const Vector3& v) {
    return {RoundHalfUp(v.x), RoundHalfUp(v.y), RoundHalfUp(v.z)};
}

}  // namespace

int32_t QuantizedYawDeg(float fYawDeg) {
    float angle = std::fmod(fYawDeg, 360.0f);
    if (angle < 0) angle = std::fmod(angle + 360, 360.0f);
    return RoundHalfUp(2 * angle);
}

Vector3Int QuantizedPositionVector3(const Vector3& position) {
    return RoundHalfUp(position * 32);
}

Vector3Int QuantizedVelocityVector3(const Vector3& velocity) {
    return RoundHalfUp(velocity * 16);
}

}  // namespace LossyCompressionUtil

}  // namespace Quillory
