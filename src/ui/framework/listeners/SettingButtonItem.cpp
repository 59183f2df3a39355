#include "ui/framework/listeners/SettingButtonItem.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/application/Screen.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/Canvas.h"

namespace Quillory {

// Stores the values that `OnDrag` needs to move the button with the pointer.
void SettingButtonItem::OnBeginDrag(PointerEventData& data) {
    // Measure the canvas for each drag, because its size changes with the screen's safe area.
    const Canvas* canvas = Canvas::Nearest(GetTransform());
    const Vector2 canvasSize = canvas ? canvas->Rectangle().Size() : Vector2{};
    screenDelta = canvasSize;
    rectHalf = Rectangle().Size() / 2;

    // The local position is relative to the middle of the canvas, the pointer's position to its bottom left corner.
    const Vector3& local = GetTransform().LocalPosition();
    offsetPosition = Vector2{local.x, local.y} + canvasSize / 2 - PointerAt(data);
    beginPosition = ClampToRegion(PointerAt(data) + offsetPosition);
}

void SettingButtonItem::OnDrag(PointerEventData& data) {
    const Vector2 position = ClampToRegion(PointerAt(data) + offsetPosition);
    const Vector2 step = position - beginPosition;
    beginPosition = position;
    GetTransform().SetLocalPosition(GetTransform().LocalPosition() + Vector3{step.x, step.y, 0});
}

Vector2 SettingButtonItem::PointerAt(const PointerEventData& data) const {
    return {screenDelta.x * data.position.x / float(Screen::Width()),
            screenDelta.y * data.position.y / float(Screen::Height())};
}

Vector2 SettingButtonItem::ClampToRegion(Vector2 position) const {
    const auto within = [](float value, float from, float to, float size, float half) {
        return std::min(std::max(value, from * size + half), to * size - half);
    };
    return {within(position.x, range.x, range.y, screenDelta.x, rectHalf.x),
            within(position.y, range.z, range.w, screenDelta.y, rectHalf.y)};
}

REGISTER_COMPONENT(SettingButtonItem)

SCRIPT_CLASS(SettingButtonItem) {
    exports.Property<&SettingButtonItem::defaultPos>();
    exports.Property<&SettingButtonItem::defaultSize>();
    exports.Property<&SettingButtonItem::buttonPath>();
    exports.Property<&SettingButtonItem::windowName>();
    exports.Property<&SettingButtonItem::tagState>();
    exports.Property<&SettingButtonItem::canvasGroup>();
    exports.Property<&SettingButtonItem::sameSettingButton>();
    exports.Property<&SettingButtonItem::range>();
}

}  // namespace Quillory
