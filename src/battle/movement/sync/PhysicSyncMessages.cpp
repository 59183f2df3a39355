#include "battle/movement/sync/PhysicSyncMessages.h"

#include "battle/movement/sync/CompressionUtility.h"
#include "battle/movement/sync/ScratchBitBuffer.h"
#include "battle/movement/sync/WireVectors.h"
#include "engine/base/Debug.h"
#include "engine/math/Numbers.h"
#include "engine/physics/Physics.h"

namespace Quillory {

namespace PhysicSyncMessages {

namespace {

constexpr int32_t kPositionRange = 6400, kVelocityRange = 480;
/// The yaw is sent in steps of half a degree.
constexpr float kYawStep = 0.5f;
constexpr int32_t kLastYaw = 719;
constexpr int32_t kPackedIndexBits = 11, kPlainIndexBits = 14;

void WriteRanged(ScratchBitBuffer& bits, std::initializer_list<int32_t> values, int32_t range) {
    for (const int32_t value : values) bits.SerializeSignedInteger(value, -range, range - 1);
}

Vector3Int ReadRanged(ScratchBitBuffer& bits, int32_t range) {
    const auto next = [&] { return bits.ReadSignedInteger(-range, range - 1); };
    return {next(), next(), next()};
}

}  // namespace

void SerializeDRMsgBitCompressedV2(const ActorState& actor, bool onPhysicsMover,
                                   PbProtocol::C2BattlePhysicsMoveReqBitCompress& message) {
    const PhysicSyncState& state = actor.state;
    if (state.mTimeStamp > INT32_MAX) Debug::LogError("DR Time Stamp Overflow , Value = {0}", state.mTimeStamp);

    const Vector3Int position = LossyCompressionUtil::QuantizedPositionVector3(state.position);
    ScratchBitBuffer bits;
    WriteRanged(bits, {position.x, position.y, position.z}, kPositionRange);
    bits.SerializeSignedInteger(LossyCompressionUtil::QuantizedYawDeg(state.rotation.EulerAngles().y), 0, kLastYaw);
    bits.SerializeBits(static_cast<uint32_t>(actor.index), kPackedIndexBits);
    bits.SerializeBits(std::abs(state.accelerationVelocity.y) >= 0.00001f, 1);
    message.bitBuffer1 = bits.m_scratchBuffer;

    const Vector3Int velocity = LossyCompressionUtil::QuantizedVelocityVector3(state.velocity);
    bits.ClearBuffer();
    bits.SerializeBits(static_cast<uint32_t>(state.mTimeStamp), 32);
    // Unlike those of the position, the parts of the velocity are sent in this order.
    WriteRanged(bits, {velocity.x, velocity.z, velocity.y}, kVelocityRange);
    bits.SerializeBits(onPhysicsMover, 1);
    message.bitBuffer2 = bits.m_scratchBuffer;
}

ActorState ReadBitCompressedDRMsg(const PbProtocol::C2BattlePhysicsMoveReqBitCompress& message) {
    ActorState actor;
    PhysicSyncState& state = actor.state;
    // 3 * 14 bits for the position, 10 for the yaw, 11 for the index, and one for gravity.
    ScratchBitBuffer bits{message.bitBuffer1, 64};
    state.position = LossyCompressionUtil::RestorePositionVector3(ReadRanged(bits, kPositionRange));
    state.rotation = Quaternion::Euler(0, static_cast<float>(bits.ReadSignedInteger(0, kLastYaw)) * kYawStep, 0);
    actor.index = static_cast<int32_t>(bits.ReadBits(kPackedIndexBits));
    if (bits.ReadBits(1)) state.accelerationVelocity = Physics::Gravity();

    // 32 bits for the time and 3 * 10 for the velocity. The last bit, `onPhysicsMover`, isn't needed here.
    bits = {message.bitBuffer2, 62};
    state.mTimeStamp = bits.ReadBits(32);
    const auto [x, z, y] = ReadRanged(bits, kVelocityRange);
    state.velocity = LossyCompressionUtil::RestoreVelocityVector3({x, y, z});
    return actor;
}

void SerializeDRMsgNoBitCompress(const ActorState& actor, PbProtocol::C2BattlePhysicMoveReq& message) {
    const PhysicSyncState& state = actor.state;
    message.accelerationVelocityYIndex = ToInt(state.accelerationVelocity.y * 100) << kPlainIndexBits | actor.index;
    ToWire(ToUnits(state.position, 100), message.pos.Make());
    message.dirValue = CompressionUtility::CompressQuaternion(state.rotation);
    message.timeStamp = state.mTimeStamp;
    ToWire(ToUnits(state.velocity, 100), message.velocity.Make());
}

std::optional<ActorState> ReadPlainDRMsg(const PbProtocol::C2BattlePhysicMoveReq& message) {
    if (!message.pos || !message.velocity) return {};
    const int32_t packed = message.accelerationVelocityYIndex;
    return ActorState{packed << (32 - kPlainIndexBits) >> (32 - kPlainIndexBits),
                      {.mTimeStamp = message.timeStamp,
                       .position = ToVector(FromWire(*message.pos)) / 100,
                       .rotation = CompressionUtility::DecompressQuaternion(message.dirValue),
                       .velocity = ToVector(FromWire(*message.velocity)) / 100,
                       .accelerationVelocity = {0, static_cast<float>(packed >> kPlainIndexBits) / 100, 0}}};
}

}  // namespace PhysicSyncMessages

}  // namespace Quillory
