#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Lists the objects that are activated and deactivated together with this one.
class GroupGameObject final : public Component {
public:
    std::vector<Ref<SceneObject>> relationObjects;

    FIELDS(GroupGameObject, relationObjects)
};

struct GroupGameObjectExtension {
    static void GroupSetActive(SceneObject& object, bool active);
};

}  // namespace Quillory
