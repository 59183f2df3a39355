#include "protocol/codec/MessageCodec.h"

namespace Quillory::PbProtocol {
using Codec = TableCodec;
}
#include "protocol/messages/TablesGToP.tables.h"
