#pragma once

#include <optional>

#include "battle/movement/sync/PhysicSyncState.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The two message formats in which clients send the position and speed of an actor: a packed and an unpacked one. The
/// receiver uses them for dead reckoning.
namespace PhysicSyncMessages {

/// The packed and the unpacked format can only contain actor indices below these limits.
inline constexpr uint64_t kPackedIndices = 2048, kPlainIndices = 8192;

struct ActorState {
    int32_t index = 0;
    PhysicSyncState state;
};

/// Packs a state. The actor must be within 200 m of the origin, and not faster than 30 m/s. Instead of the full
/// rotation and the acceleration, the message only contains the yaw and whether gravity applies.
void SerializeDRMsgBitCompressedV2(const ActorState& actor, bool onPhysicsMover,
                                   PbProtocol::C2BattlePhysicsMoveReqBitCompress& message);
inline void SerializeDRMsgBitCompressed(const ActorState& actor,
                                        PbProtocol::C2BattlePhysicsMoveReqBitCompress& message) {
    SerializeDRMsgBitCompressedV2(actor, false, message);
}
ActorState ReadBitCompressedDRMsg(const PbProtocol::C2BattlePhysicsMoveReqBitCompress& message);

/// Writes the unpacked format. It contains the position and speed in centimetres, and the complete rotation.
void SerializeDRMsgNoBitCompress(const ActorState& actor, PbProtocol::C2BattlePhysicMoveReq& message);
/// Reads the unpacked format. Returns an empty value if the position or the velocity is missing.
std::optional<ActorState> ReadPlainDRMsg(const PbProtocol::C2BattlePhysicMoveReq& message);

}  // namespace PhysicSyncMessages

}  // namespace Quillory
