#include "assets/bundle/TextAsset.h"

namespace Quillory {

REGISTER_ASSET(TextAsset)

}  // namespace Quillory
