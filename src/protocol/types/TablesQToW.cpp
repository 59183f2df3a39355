#include "protocol/codec/Steps.h"

namespace Quillory::PbProtocol {
using Steps = TableSteps;
}
#include "protocol/messages/TablesQToW.tables.h"
