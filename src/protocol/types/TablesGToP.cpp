#include "protocol/codec/Steps.h"

namespace Quillory::PbProtocol {
using Steps = TableSteps;
}
#include "protocol/messages/TablesGToP.tables.h"
