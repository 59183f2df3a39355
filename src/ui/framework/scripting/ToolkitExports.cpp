#include "core/lua/binding/ScriptExport.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Dropdown.h"
#include "engine/ui/widgets/InputField.h"
#include "engine/ui/widgets/Slider.h"

// Exports the UI toolkit to scripts. The toolkit itself doesn't depend on the exports.

namespace Quillory {

SCRIPT_CLASS(RectTransform) {
    // Scripts always receive the object's `Transform`, on which they can also use the members of its `RectTransform`.
    exports.PassAs<&RectTransform::GetTransform>();
    exports.Property<&RectTransform::AnchoredPosition, &RectTransform::SetAnchoredPosition>("anchoredPosition");
    exports.Property<&RectTransform::SizeDelta, &RectTransform::SetSizeDelta>("sizeDelta");
    exports.Property<&RectTransform::AnchorMin, &RectTransform::SetAnchorMin>("anchorMin");
    exports.Property<&RectTransform::AnchorMax, &RectTransform::SetAnchorMax>("anchorMax");
    exports.Property<&RectTransform::Pivot, &RectTransform::SetPivot>("pivot");
    exports.Property<&RectTransform::Size>("size");
}

SCRIPT_CLASS(CanvasGroup) {
    exports.Property<&CanvasGroup::Alpha, &CanvasGroup::SetAlpha>("alpha");
    exports.Property<&CanvasGroup::Interactable, &CanvasGroup::SetInteractable>("interactable");
    exports.Property<&CanvasGroup::BlocksRaycasts, &CanvasGroup::SetBlocksRaycasts>("blocksRaycasts");
}

SCRIPT_CLASS(Graphic) {
    exports.Property<&Graphic::GetColor, &Graphic::SetColor>("color");
    exports.Property<&Graphic::RaycastTarget, &Graphic::SetRaycastTarget>("raycastTarget");
}

SCRIPT_CLASS(Image) {
    exports.Property<[](const Image& image) { return image.GetSprite().Get(); },
                     [](Image& image, Sprite* sprite) { image.SetSprite(sprite); }>("sprite");
    exports.Property<&Image::FillAmount, &Image::SetFillAmount>("fillAmount");
}

SCRIPT_CLASS(Label) {
    exports.Property<&Label::GetText, &Label::SetText>("text");
    exports.Property<&Label::FontSize, &Label::SetFontSize>("fontSize");
}

SCRIPT_CLASS(Selectable) {
    exports.Property<&Selectable::Interactable, &Selectable::SetInteractable>("interactable");
}

SCRIPT_CLASS(Toggle) {
    exports.Property<&Toggle::IsOn, &Toggle::SetIsOn>("isOn");
}

SCRIPT_CLASS(Slider) {
    exports.Property<&Slider::Value, &Slider::SetValue>("value");
}

SCRIPT_CLASS(Dropdown) {
    exports.Property<&Dropdown::Value, &Dropdown::SetValue>("value");
    exports.Function<&Dropdown::Show>();
    exports.Function<&Dropdown::AddOption>();
    exports.Function<&Dropdown::ClearOptions>();
}

SCRIPT_CLASS(InputField) {
    exports.Property<&InputField::GetText, &InputField::SetText>("text");
}

}  // namespace Quillory
