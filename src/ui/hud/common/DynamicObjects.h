#pragma once

#include <vector>

#include "core/events/Subscriptions.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// The objects that actions load into a window. There is one object per path, resized to fill its parent.
class DynamicObjects : public Tracked {
public:
    /// From now on, shows and hides objects below `holder` when actions request it. If `animates` is false, their
    /// animations aren't played.
    void Follow(Subscriptions& events, const Ref<Transform>& holder, bool animates);

    /// Shows the object at this path, loading it if necessary. `animate` plays its `AnimationOperation`.
    void Show(const std::string& path, Transform* root, bool animate);
    /// Hides the object at this path. With `animate`, its closing animation is played first, and all objects are hidden
    /// when that ends.
    void Hide(const std::string& path, bool animate);
    void Clear() { keyValuePairs.clear(); }

    SceneObject* Find(const std::string& path) const;

private:
    /// Loads the object at this path. Returns null if the template is missing or has no `RectTransform`.
    SceneObject* SetGameObjectToDynamic(const std::string& path, Transform* root);
    void _playDynamicUIAnimation(SceneObject& object, bool active);
    void HideAll();

    std::vector<HudPiece> keyValuePairs;
};

}  // namespace Quillory
