/*
 * Gives an object and the objects listed in its `GroupGameObject` the same active state, skipping
 * empty entries and not following the groups of listed objects.
 */
#include "ui/framework/widgets/GroupGameObject.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void GroupGameObjectExtension::GroupSetActive(SceneObject& object, bool active) {
    object.SetActive(active);
    const auto* group = object.GetComponent<GroupGameObject>();
    if (!group) return;
    for (const Ref<SceneObject>& related : group->relationObjects) {
        if (related) related->SetActive(active);
    }
}

REGISTER_COMPONENT(GroupGameObject)

}  // namespace Quillory
