#pragma once

#include <map>

#include "engine/content/FieldList.h"
#include "engine/scene/Component.h"

namespace Quillory {

/// Binds skinned parts that were modelled apart to one skeleton, by the names of their bones.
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

    /// The bones by name, the first of each.
    std::map<std::string, Ref<Transform>> bones;
};

}  // namespace Quillory
