#include "ui/hud/common/Widgets.h"

#include "assets/pools/AssetPool.h"
#include "engine/text/SceneText.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/states/TagStateOperation.h"
#include "ui/framework/visibility/Visibility.h"
#include "ui/hud/common/HudUtil.h"

namespace Quillory::HudUtil {

void ShowChild(const SceneObject* parent, std::string_view path, bool visible) {
    if (SceneObject* child = Find(parent, path)) child->SetActive(visible);
}

void ShowFirst(std::span<const Ref<SceneObject>> objects, int64_t count) {
    for (int64_t i = 0; i < std::ssize(objects); ++i) Show(objects[i], i < count);
}

void ShowByMoving(const Ref<SceneObject>& object, bool visible) {
    if (object) SetActiveByLocal(*object, visible);
}

static void MoveMarker(Transform* marker, const Vector3& position) {
    if (marker && marker->LocalPosition() != position) marker->SetLocalPosition(position);
}

void MoveToOrigin(Transform* marker) {
    MoveMarker(marker, {});
}

void MoveOffScreen(Transform* marker) {
    MoveMarker(marker, AssetPool::OutScreenPosition);
}

void SetAlpha(SceneObject* object, float alpha) {
    if (auto* group = object ? object->GetComponent<CanvasGroup>() : nullptr) group->SetAlpha(alpha);
}

void Fade(Graphic& graphic, float alpha) {
    if (dynamic_cast<SceneText*>(&graphic)) graphic.SetColor(graphic.GetColor().WithAlpha(alpha));
    else graphic.SetDrawAlpha(alpha);
}

void Fill(const Ref<Image>& image, float ratio) {
    if (image) image->SetFillAmount(ratio);
}

void SetState(const Ref<TagStateOperation>& states, int state) {
    if (states) states->SetState(state);
}

void WriteLocalized(const Ref<Label>& label, const std::string& key, const std::string& file) {
    if (label) label->SetText(Localize(key, file));
}

}  // namespace Quillory::HudUtil
