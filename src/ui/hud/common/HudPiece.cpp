#include "ui/hud/common/HudPiece.h"

#include "engine/ui/RectTransform.h"

namespace Quillory {

HudPiece::HudPiece(std::string path, Transform* parent) : mLoan(std::move(path)) {
    SceneObject* object = Get();
    if (!object) return;
    object->GetTransform().SetParent(parent, false);
    object->GetTransform().SetLocalPose({}, {}, Vector3::One());
    object->SetActive(true);
}

HudPiece& HudPiece::operator=(HudPiece&& other) noexcept {
    if (this == &other) return *this;
    Detach();
    mLoan = std::move(other.mLoan);
    return *this;
}

void HudPiece::Stretch() const {
    auto* rect = GetComponent<RectTransform>();
    if (!rect) return;
    rect->SetAnchors({0, 0}, {1, 1});
    rect->SetOffsets({}, {});
}

void HudPiece::Detach() const {
    if (SceneObject* object = Get()) object->GetTransform().SetParent(nullptr, false);
}

}  // namespace Quillory
