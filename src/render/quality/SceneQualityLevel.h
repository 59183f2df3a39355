#pragma once

#include "engine/content/FieldList.h"
#include "engine/scene/Transform.h"

namespace Quillory {

/// Four groups of the scene's meshes. Lower quality levels show fewer of them.
class SceneQualityLevel final : public Component {
public:
    Ref<Transform> MeshRenderLOD_0, MeshRenderLOD_1, MeshRenderLOD_2, MeshRenderLOD_3;

    void ApplyLODSetting_Ultra() { Show(true, true, true); }
    void ApplyLODSetting_High() { Show(true, false, true); }
    void ApplyLODSetting_Mid() { Show(false, false, true); }
    void ApplyLODSetting_Low() { Show(false, false, false); }

    FIELDS(SceneQualityLevel, MeshRenderLOD_0, MeshRenderLOD_1, MeshRenderLOD_2, MeshRenderLOD_3)

private:
    void Show(bool group1, bool group2, bool group3);
};

}  // namespace Quillory
