#include "core/util/LobbySceneInfo.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

REGISTER_COMPONENT(LobbySceneInfo)

}  // namespace Quillory
