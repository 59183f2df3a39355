#include "engine/base/Error.h"

namespace Quillory {

void ThrowMissing(const char* what) {
    throw Error(std::string("Missing: ") + what);
}

}  // namespace Quillory
