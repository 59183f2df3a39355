#include "protocol/codec/MessageCodec.h"

// Compile the messages in Common.proto together with the battle messages that contain them, so that they can be
// inlined.
namespace Quillory::PbProtocol {
using Codec = FastCodec;
}
#include "protocol/messages/Battle.tables.h"
#include "protocol/messages/Common.tables.h"
