#include "render/quality/SceneQualityLevel.h"

#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void SceneQualityLevel::Show(bool group1, bool group2, bool group3) {
    const std::pair<Ref<Transform>, bool> groups[] = {
        {MeshRenderLOD_0, true}, {MeshRenderLOD_1, group1}, {MeshRenderLOD_2, group2}, {MeshRenderLOD_3, group3}};
    for (const auto& [group, visible] : groups) {
        if (group) group->Object().SetActive(visible);
    }
}

REGISTER_COMPONENT(SceneQualityLevel)

}  // namespace Quillory
