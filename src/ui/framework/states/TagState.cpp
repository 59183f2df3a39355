#include "ui/framework/states/TagState.h"

#include "core/managers/Manager.h"
#include "engine/scene/ComponentClass.h"
#include "ui/framework/localization/LocalizationManager.h"
#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

namespace {

/// Returns the item's entry in a list, or `missing` if the list is too short.
template <class T>
T EntryOr(const std::vector<T>& list, size_t item, T missing = {}) {
    return item < list.size() ? list[item] : missing;
}

/// A transparent colour means that the state doesn't define a colour for the image.
constexpr Color kNoColor{0, 0, 0, 0};

}  // namespace

void TagState::SetState() {
    for (size_t item = 0; item < tagTypes.size(); ++item) {
        if (tagTypes[item] == TagType::IMAGE) {
            ShowImage(item);
        } else if (tagTypes[item] == TagType::TEXT) {
            ShowText(item);
        } else if (item < gameObjectActives.size()) {
            SetActiveExt(EntryOr(gameObjects, item).Get(), gameObjectActives[item]);
        }
    }
}

// Gives an image the sprite, material and colour that it has in this state.
void TagState::ShowImage(size_t item) {
    Image* image = EntryOr(images, item).Get();
    // If the lists have no entries for the sprite and the material, the state doesn't change the image at all.
    if (!image || item >= sprites.size() || item >= material.size()) return;

    // If the state defines neither a colour nor a sprite, it hides the image.
    const Color color = EntryOr(imageColors, item, kNoColor);
    const bool hasColor = color.a != 0;
    const bool keepsColor = EntryOr(imageKeepOriColor, item);
    const bool isShown = hasColor || keepsColor || sprites[item];
    SetActiveByLocal(image->Object(), isShown);

    if (sprites[item]) image->SetSprite(sprites[item]);
    image->SetMaterial(material[item]);
    if (hasColor) image->SetColor(color);
}

void TagState::ShowText(size_t item) {
    Label* label = EntryOr(texts, item).Get();
    if (!label) return;
    if (item < colors.size()) label->SetColor(colors[item]);
    if (const int32_t size = EntryOr(fontSize, item)) label->SetFontSize(float(size));
    if (item < material.size() && material[item]) label->SetMaterial(material[item]);
    const std::string file = EntryOr(localizeFile, item), key = EntryOr(localizeKey, item);
    const auto* translations = Manager::Get<LocalizationManager>();
    if (translations && !file.empty() && !key.empty()) label->SetText(translations->Get(key, file));
}

template <class Visitor>
void TagState::ForEachList(Visitor&& visit) {
    [&](auto&... lists) { (visit(lists), ...); }(tagTypes, gameObjects, gameObjectActives, images, sprites, imageColors,
                                                 material, imageKeepOriColor, texts, colors, fontSize, localizeFile,
                                                 localizeKey);
}

void TagState::Add(int i, int count, const Delegate<void(int, int)>& existing) {
    // Count the existing entries before the lists are extended. Usually, all lists have the same length.
    const int existingCount = std::min(count, static_cast<int>(localizeKey.size()));
    ForEachList([count]<class T>(std::vector<T>& list) {
        if (std::ssize(list) >= count) return;
        if constexpr (std::is_same_v<T, Color>) list.resize(count, kNoColor);
        else list.resize(count);
    });
    for (int k = 0; k < existingCount; ++k) existing(i, k);
}

void TagState::Remove(int count) {
    ForEachList([count](auto& list) { list.resize(std::min<size_t>(list.size(), std::max(count, 0))); });
}

REGISTER_COMPONENT(TagState)

}  // namespace Quillory
