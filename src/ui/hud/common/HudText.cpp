#include "ui/hud/common/HudText.h"

#include "engine/scene/SceneObject.h"
#include "ui/framework/texts/TMPTextProxy.h"
#include "ui/framework/visibility/UIGameObjectExt.h"

namespace Quillory {

HudText HudText::Find(const SceneObject* parent, std::string_view path) {
    const Transform* transform = parent ? parent->GetTransform().Find(path) : nullptr;
    if (!transform || transform->Object().Components().empty()) return {};

    const SceneObject& object = transform->Object();
    HudText text;
    // `GetTMPComponent` searches the component's object, so the result is the same for all components of an object.
    text.mText = UIGameObjectExt::GetTMPComponent(*object.Components().front());
    // `GetTMPComponent` doesn't find plain labels, only a `RichText` or a proxy.
    if (!text) text.mText = object.GetComponent<Label>();
    return text;
}

void HudText::SetText(std::string_view text) const {
    if (auto* label = dynamic_cast<Label*>(mText.Get())) label->SetText(text);
    else if (auto* proxy = dynamic_cast<TMPTextProxyBase*>(mText.Get())) proxy->SetText(text);
}

void HudText::SetFormatted(std::string_view format, std::span<const FormatArgument> arguments) const {
    if (auto* label = dynamic_cast<Label*>(mText.Get())) label->SetFormatted(format, arguments);
    else if (mText) SetText(FormatText(format, arguments));
}

std::string_view HudText::GetText() const {
    if (const auto* label = dynamic_cast<Label*>(mText.Get())) return label->GetText();
    const auto* proxy = dynamic_cast<TMPTextProxyBase*>(mText.Get());
    return proxy ? std::string_view(proxy->text()) : std::string_view();
}

void HudText::SetColor(const Color& color) const {
    if (auto* proxy = dynamic_cast<TMPTextProxyBase*>(mText.Get())) proxy->SetColor(color);
    else if (Label* label = GetLabel()) label->SetColor(color);
}

Label* HudText::GetLabel() const {
    const auto* proxy = dynamic_cast<TMPTextProxyBase*>(mText.Get());
    return proxy ? proxy->GetDynamicText() : dynamic_cast<Label*>(mText.Get());
}

void HudText::Show(bool visible) const {
    if (mText) UIGameObjectExt::GetGameObject(*mText).SetActive(visible);
}

}  // namespace Quillory
