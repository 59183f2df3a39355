#include "ui/hud/common/PooledUIObject.h"

#include "engine/ui/RectTransform.h"

namespace Quillory {

PooledUIObject::PooledUIObject(std::string path, Transform* parent) : mLoan(std::move(path)) {
    SceneObject* object = Get();
    if (!object) return;
    object->GetTransform().SetParent(parent, false);
    object->GetTransform().SetLocalPose({}, {}, Vector3::One());
    object->SetActive(true);
}

PooledUIObject& PooledUIObject::operator=(PooledUIObject&& other) noexcept {
    if (this == &other) return *this;
    Detach();
    mLoan = std::move(other.mLoan);
    return *this;
}

void PooledUIObject::Stretch() const {
    auto* rect = GetComponent<RectTransform>();
    if (!rect) return;
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetOffsets({}, {});
}

void PooledUIObject::Detach() const {
    if (SceneObject* object = Get()) object->GetTransform().SetParent(nullptr, false);
}

}  // namespace Quillory
