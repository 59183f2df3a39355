#pragma once

#include "engine/text/Label.h"
#include "engine/ui/graphics/Image.h"

namespace Quillory {

enum class TagType { IMAGE, TEXT, GAMEOBJECT };
ENUM_NAMES(TagType, "image", "text", "object")

/// Describes one state of a widget: how its images, labels and other objects look. Each list below has one entry per
/// object, in the same order. Objects without an entry in `tagTypes` don't change. If another list is too short, this
/// property of the remaining objects doesn't change.
class TagState final : public Component {
public:
    // The game ignores the next two fields. They are notes for designers.
    std::string stateName;
    int32_t itemCount = 0;
    std::vector<TagType> tagTypes;
    std::vector<Ref<SceneObject>> gameObjects;
    std::vector<bool> gameObjectActives;
    /// An image only changes if it has entries in `sprites` and `material`, which can be null. It is hidden if it has
    /// neither a sprite nor a visible colour, and `imageKeepOriColor` isn't set.
    std::vector<Ref<Image>> images;
    std::vector<AssetRef<Sprite>> sprites;
    /// Materials of images and labels. For a null entry, an image uses the default material, and a label keeps its own.
    std::vector<AssetRef<Material>> material;
    std::vector<Color> imageColors;
    std::vector<bool> imageKeepOriColor;
    std::vector<Ref<Label>> texts;
    std::vector<Color> colors;
    /// Label font sizes; 0 leaves the size unchanged.
    std::vector<int32_t> fontSize;
    std::vector<std::string> localizeFile, localizeKey;

    FIELDS(TagState, stateName, itemCount, tagTypes, gameObjects, gameObjectActives, images, sprites, material,
           imageColors, imageKeepOriColor, texts, colors, fontSize, localizeFile, localizeKey)

    /// Shows the widget in this state: applies the entries of the lists to their objects.
    void SetState();
    /// Extends each list to at least `count` entries. Then calls `existing(i, k)` for each index `k` below `count` at
    /// which `localizeKey` already had an entry. `i` is only passed on to this callback.
    void Add(int i, int count, const Delegate<void(int, int)>& existing = {});
    /// Shortens each of this state's lists to at most `count` entries.
    void Remove(int count);

private:
    void ShowImage(size_t item);
    void ShowText(size_t item);
    /// Calls `visit` for each of the lists.
    template <class Visitor>
    void ForEachList(Visitor&& visit);
};

}  // namespace Quillory
