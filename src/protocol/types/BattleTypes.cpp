#include "protocol/codec/Steps.h"

// The common records stand beside the battle's messages, which hold them: the compiler sees through both.
namespace Quillory::PbProtocol {
using Steps = UnrolledSteps;
}
#include "protocol/messages/Battle.tables.h"
#include "protocol/messages/Common.tables.h"
