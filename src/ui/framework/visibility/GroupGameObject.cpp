/*
 * Activates or deactivates an object together with the objects listed in its group component.
 */
#include "ui/framework/visibility/GroupGameObject.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void GroupGameObjectExtension::GroupSetActive(SceneObject& object, bool active) {
    const auto* group = object.GetComponent<GroupGameObject>();
    // Copied first, because code that runs on activation could change the list or destroy the
    // group.
    const auto related = group ? group->relationObjects : std::vector<Ref<SceneObject>>();
    object.SetActive(active);
    for (const Ref<SceneObject>& other : related) {
        if (other) other->SetActive(active);
    }
}

REGISTER_COMPONENT(GroupGameObject)

}  // namespace Quillory
