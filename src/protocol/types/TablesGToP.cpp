#include "protocol/codec/Steps.h"

namespace Quillory::PbProtocol {
using Steps = UnrolledSteps;
}
#include "protocol/messages/TablesGToP.tables.h"
