#include "render/cameras/TimeLineSceneHelper.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(TimeLineSceneHelper)

}  // namespace Quillory
