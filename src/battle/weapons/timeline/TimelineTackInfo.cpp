#include "battle/weapons/timeline/TimelineTackInfo.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(TimelineTackInfo)

}  // namespace Quillory
