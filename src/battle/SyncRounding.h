#pragma once

#include "engine/math/Numbers.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

/// The grids of positions, turns and times that the client and its peers compare. Products are single precision, halves
/// go to the even neighbour.
namespace Quillory {

/// The whole number nearest to `value * mul`; a negative one keeps its bits.
uint32_t ConvertFloat2Int(float value, float mul);
int32_t ConvertFloat2Int32(float value, float mul);

/// An angle in [0, 360) in steps of 1 / mul degrees; -0.004 in hundredths becomes a full turn.
int32_t ConvertEulerAngleY2Int(const Vector3& eulerAngles, float mul);
void ConvertEulerAngleXY2UInt(const Vector3& eulerAngles, PbProtocol::vector2_uint& result, float mul);

/// Positions travel in hundredths of a metre, cut off toward zero.
Vector3 FromHundredths(const auto& sent) {
    return Vector3(sent.x, sent.y, sent.z) / 100;
}
void ToHundredths(const Vector3& position, auto& sent) {
    sent.x = ToInt(position.x * 100);
    sent.y = ToInt(position.y * 100);
    sent.z = ToInt(position.z * 100);
}

/// A time in seconds, rounded to the millisecond.
float RoundTimeStamp(float seconds);
/// Rounds to 0.001, or to 0.0001 for the last one.
float Round3EF(float value);
double Round4EF(double value);

/// Rounds each coordinate to 0.01, or to 0.001 for a forward and a velocity.
Vector3 Round2EF(const Vector3& position);
Vector3 RoundOffFoward(const Vector3& forward);
Vector3 RoundOffVelocity(const Vector3& velocity);
/// Rounds a position of any size, where the others end at the range of a whole number.
Vector3 RoundOffPosition(const Vector3& position);

}  // namespace Quillory
