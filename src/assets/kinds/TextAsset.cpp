#include "assets/kinds/TextAsset.h"

namespace Quillory {

REGISTER_ASSET(TextAsset)

}  // namespace Quillory
