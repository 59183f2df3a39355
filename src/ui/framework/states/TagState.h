#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

enum class TagType { IMAGE, TEXT, GAMEOBJECT };
ENUM_NAMES(TagType, "image", "text", "object")

/// One look of a widget: what each of its items shows. Entry i of every list belongs to item i; what a list is too
/// short for stays as it is.
class TagState final : public Component {
public:
    /// These two are notes for the author.
    std::string stateName;
    int32_t itemCount = 0;
    std::vector<TagType> tagTypes;
    std::vector<Ref<SceneObject>> gameObjects;
    std::vector<bool> gameObjectActives;
    /// An image is moved out unless it has a sprite, a colour that is not clear, or keeps its own colour.
    std::vector<Ref<Image>> images;
    std::vector<AssetRef<Sprite>> sprites;
    /// The material of an image or label. None is the default for an image, and leaves that of a label.
    std::vector<AssetRef<Material>> material;
    std::vector<Color> imageColors;
    std::vector<bool> imageKeepOriColor;
    std::vector<Ref<Label>> texts;
    std::vector<Color> colors;
    /// The size of a label's font; 0 leaves it.
    std::vector<int32_t> fontSize;
    std::vector<std::string> localizeFile, localizeKey;

    FIELDS(TagState, stateName, itemCount, tagTypes, gameObjects, gameObjectActives, images, sprites, material,
           imageColors, imageKeepOriColor, texts, colors, fontSize, localizeFile, localizeKey)

    void SetState();
    /// Makes every list at least so long. `existing` gets `i` and each place that `localizeKey` had already.
    void Add(int i, int count, const Delegate<void(int, int)>& existing = {});
    /// Cuts every list to that length.
    void Remove(int count);

private:
    void ShowImage(size_t item);
    void ShowText(size_t item);
    template <class Visitor>
    void ForEachList(Visitor&& visit);
};

}  // namespace Quillory
