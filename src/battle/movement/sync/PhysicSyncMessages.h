#pragma once

#include <optional>

#include "battle/movement/sync/PhysicSyncState.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// The two forms in which the state of a reckoned actor travels.
namespace PhysicSyncMessages {

/// How many actors each form can name.
inline constexpr uint64_t kPackedIndices = 2048, kPlainIndices = 8192;

struct ActorState {
    int32_t index = 0;
    PhysicSyncState state;
};

/// Packs a state within 200 m and 30 m/s. Of the rotation only the yaw, of the acceleration only whether gravity pulls.
void SerializeDRMsgBitCompressedV2(const ActorState& actor, bool onPhysicsMover,
                                   PbProtocol::C2BattlePhysicsMoveReqBitCompress& message);
inline void SerializeDRMsgBitCompressed(const ActorState& actor,
                                        PbProtocol::C2BattlePhysicsMoveReqBitCompress& message) {
    SerializeDRMsgBitCompressedV2(actor, false, message);
}
ActorState ReadBitCompressedDRMsg(const PbProtocol::C2BattlePhysicsMoveReqBitCompress& message);

/// Writes a state in centimetres, with the whole rotation.
void SerializeDRMsgNoBitCompress(const ActorState& actor, PbProtocol::C2BattlePhysicMoveReq& message);
/// Reads a plain state; none without a position or a velocity.
std::optional<ActorState> ReadPlainDRMsg(const PbProtocol::C2BattlePhysicMoveReq& message);

}  // namespace PhysicSyncMessages

}  // namespace Quillory
