#pragma once

#include "engine/math/Numbers.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

/// Rounding of the positions, angles and times that the client exchanges with the server and with other clients. The
/// server and all clients must round in exactly the same way: products are single precision, and halves are rounded to
/// even.
namespace Quillory {

/// Returns `value * mul`, rounded. `ConvertFloat2Int` returns negative results as two's complement.
uint32_t ConvertFloat2Int(float value, float mul);
int32_t ConvertFloat2Int32(float value, float mul);

/// Converts an angle to [0, 360) degrees, in steps of 1 / `mul` degrees. Rounding up may return a full turn: in
/// hundredths, -0.004 degrees becomes 36000.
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
/// Rounds to 0.001.
float Round3EF(float value);
/// Rounds to 0.0001.
double Round4EF(double value);

/// Rounds each coordinate to 0.01.
Vector3 Round2EF(const Vector3& position);
/// Rounds each coordinate to 0.001.
Vector3 RoundOffFoward(const Vector3& forward);
/// Rounds each coordinate to 0.001.
Vector3 RoundOffVelocity(const Vector3& velocity);
/// Rounds each coordinate to 0.001. Unlike the functions above, it also works for coordinates that would overflow an
/// `int32_t`.
Vector3 RoundOffPosition(const Vector3& position);

}  // namespace Quillory
