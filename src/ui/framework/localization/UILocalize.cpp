#include "ui/framework/localization/UILocalize.h"

#include "core/lua/binding/ScriptExport.h"
#include "core/managers/Manager.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/graphics/Image.h"
#include "engine/ui/widgets/Dropdown.h"
#include "ui/framework/localization/LocalizationManager.h"

namespace Quillory {

// Shows the text, the options or the image in the current language.
void UILocalize::OnLocalize() {
    // This also applies to drop-downs, although they don't use the key.
    if (Key.empty()) return;
    const auto* texts = Manager::Get<LocalizationManager>();
    if (!texts) return;

    if (auto* dropdown = GetComponent<Dropdown>()) {
        // The options are keys, which are replaced by their translations. `Get` returns unknown keys unchanged, so the
        // next call keeps the translations.
        std::vector<std::string> options = dropdown->Options();
        for (std::string& option : options) option = texts->Get(option, File);
        dropdown->SetOptions(std::move(options));
        dropdown->RefreshShownValue();
    } else if (auto* label = GetComponent<Label>()) {
        label->SetText(texts->Get(Key, File));
    } else if (auto* image = GetComponent<Image>()) {
        if (auto sprite = AssetPaths::Load<Sprite>(texts->Get(Key, File))) image->SetSprite(std::move(sprite));
    }
}

REGISTER_COMPONENT(UILocalize)

SCRIPT_CLASS(UILocalize) {
    exports.Property<&UILocalize::File>();
    exports.Property<&UILocalize::Key>();
    exports.Function<&UILocalize::Fresh>();
}

}  // namespace Quillory
