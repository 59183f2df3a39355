#include "render/quality/LODGroupController.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void LODGroupController::Choose(const Ref<LODGroup>& shown, const Ref<LODGroup>& hidden) {
    for (const auto& [group, on] : {std::pair(hidden, false), std::pair(shown, true)}) {
        if (!group) continue;
        group->SetEnabled(on);
        group->Object().SetActive(on);
    }
    if (shown) shown->RecalculateBounds();
}

REGISTER_COMPONENT(LODGroupController)

}  // namespace Quillory
