#pragma once

#include "engine/content/FieldList.h"

namespace Quillory {

/// Names objects that are switched together with its own.
class GroupGameObject final : public Component {
public:
    std::vector<Ref<SceneObject>> relationObjects;

    FIELDS(GroupGameObject, relationObjects)
};

struct GroupGameObjectExtension {
    static void GroupSetActive(SceneObject& object, bool active);
};

}  // namespace Quillory
