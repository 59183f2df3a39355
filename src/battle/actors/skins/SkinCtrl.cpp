#include "battle/actors/skins/SkinCtrl.h"

#include "engine/base/Debug.h"
#include "engine/render/MeshRenderer.h"
#include "engine/scene/ComponentClass.h"
#include "engine/scene/SceneObject.h"

namespace Quillory {

void SkinCtrl::Start() {
    if (main) ListBones(*main);
    for (const auto& part : skins) {
        if (part) Bind(*part);
    }
}

void SkinCtrl::Bind(const Transform& part) const {
    const auto renderers = part.Object().GetComponentsInChildren<SkinnedMeshRenderer>(true);
    if (renderers.empty()) return;
    const std::vector<Ref<Transform>> own = renderers.front()->bones;
    for (const Ref<Transform>& bone : own) {
        // Don't report the root of the part as a missing bone. It isn't part of the skeleton, and stays where it is.
        if (bone && bone != &part && !bones.contains(bone->Object().Name()))
            Debug::LogError("Can't find {0} in bones", bone->Object().Name());
    }
    for (SkinnedMeshRenderer* renderer : renderers) {
        // Rebind only renderers that share these bones, such as those for other levels of detail. Other models that are
        // attached to the part, such as a companion, have their own bones.
        const auto shared = std::ranges::find_first_of(renderer->bones, own);
        if (shared != renderer->bones.end()) Rematch(renderer->bones);
    }
}

void SkinCtrl::ListBones(Transform& node) {
    bones.try_emplace(node.Object().Name(), &node);
    for (Transform* child : node.Children()) ListBones(*child);
}

void SkinCtrl::Rematch(std::vector<Ref<Transform>>& partBones) const {
    for (Ref<Transform>& bone : partBones) {
        const auto found = bone ? bones.find(bone->Object().Name()) : bones.end();
        if (found != bones.end()) bone = found->second;
    }
}

REGISTER_COMPONENT(SkinCtrl)

}  // namespace Quillory
