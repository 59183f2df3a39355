#include "protocol/codec/MessageCodec.h"

// These messages are rarely sent, so a loop over their field tables is fast enough.
namespace Quillory::PbProtocol {
using Codec = LoopedCodec;
}
#include "protocol/messages/Activity.tables.h"
#include "protocol/messages/Auth.tables.h"
#include "protocol/messages/Chat.tables.h"
#include "protocol/messages/ChatManager.tables.h"
#include "protocol/messages/Club.tables.h"
#include "protocol/messages/Enums.tables.h"
#include "protocol/messages/GameMaster.tables.h"
#include "protocol/messages/Lobby.tables.h"
#include "protocol/messages/Log.tables.h"
#include "protocol/messages/Login.tables.h"
#include "protocol/messages/Match.tables.h"
#include "protocol/messages/RoomManager.tables.h"
#include "protocol/messages/StorageDb.tables.h"
#include "protocol/messages/StorageLock.tables.h"
#include "protocol/messages/StorageRedis.tables.h"
#include "protocol/messages/Team.tables.h"
