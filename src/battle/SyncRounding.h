#pragma once

#include "engine/math/Numbers.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

/// Rounding of the positions, angles and times that the client exchanges with the server and with other clients. The
/// server and all clients must round in exactly the same way: products are single precision, and halves are rounded to
/// even.
namespace Quillory {

/// Returns `value * mul`, rounded to an integer. `ConvertFloat2Int` casts a negative result to `uint32_t`.
uint32_t ConvertFloat2Int(float value, float mul);
int32_t ConvertFloat2Int32(float value, float mul);

/// Converts the angle `eulerAngles.y` to the range from 0 to 360 degrees, multiplies it by `mul`, and rounds it to an
/// integer. An angle slightly below 0 may be rounded up to 360 degrees.
int32_t ConvertEulerAngleY2Int(const Vector3& eulerAngles, float mul);
void ConvertEulerAngleXY2UInt(const Vector3& eulerAngles, PbProtocol::vector2_uint& result, float mul);

/// Converts a position from a message, where it is in hundredths of a metre, to metres.
Vector3 FromHundredths(const auto& sent) {
    return Vector3(sent.x, sent.y, sent.z) / 100;
}
/// Converts a position to hundredths of a metre, as used in messages. Truncates towards zero.
void ToHundredths(const Vector3& position, auto& sent) {
    sent.x = ToInt(position.x * 100);
    sent.y = ToInt(position.y * 100);
    sent.z = ToInt(position.z * 100);
}

/// Rounds a time in seconds to milliseconds.
float RoundTimeStamp(float seconds);
/// Rounds to three decimal places.
float Round3EF(float value);
/// Rounds to four decimal places.
double Round4EF(double value);

/// Rounds each coordinate to two decimal places.
Vector3 Round2EF(const Vector3& position);
/// Rounds each coordinate to three decimal places.
Vector3 RoundOffFoward(const Vector3& forward);
/// Rounds each coordinate to three decimal places.
Vector3 RoundOffVelocity(const Vector3& velocity);
/// Rounds each coordinate to three decimal places. Unlike the functions above, this also works if a coordinate times
/// 1000 would overflow an `int32_t`.
Vector3 RoundOffPosition(const Vector3& position);

}  // namespace Quillory
