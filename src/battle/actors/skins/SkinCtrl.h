#pragma once

#include <map>

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Binds skinned parts that were modelled separately to one skeleton. Bones are matched by name.
class SkinCtrl final : public Component {
public:
    Ref<Transform> main;
    std::vector<Ref<Transform>> skins;

    FIELDS(SkinCtrl, main, skins)

protected:
    void Start() override;

private:
    void ListBones(Transform& node);
    void Bind(const Transform& part) const;
    void Rematch(std::vector<Ref<Transform>>& partBones) const;

    /// Bones by name. If a name occurs more than once, the first bone is used.
    std::map<std::string, Ref<Transform>> bones;
};

}  // namespace Quillory
