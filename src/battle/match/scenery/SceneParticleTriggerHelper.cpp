#include "battle/match/scenery/SceneParticleTriggerHelper.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(SceneParticleTriggerHelper)

}  // namespace Quillory
