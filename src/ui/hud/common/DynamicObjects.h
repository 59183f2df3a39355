#pragma once

#include <vector>

#include "core/events/Subscriptions.h"
#include "ui/hud/common/PooledUIObject.h"

namespace Quillory {

/// Manages UI objects that skills and other actions load into a window. There is one object per asset path, resized to
/// fill its parent.
class DynamicObjects : public Tracked {
public:
    /// Starts listening for actions that show or hide objects below `holder`. If `animates` is false, no animations are
    /// played.
    void Listen(Subscriptions& events, const Ref<Transform>& holder, bool animates);

    /// Shows the object at this path, loading it if necessary. If `animate` is true, plays its opening animation.
    void Show(const std::string& path, Transform* root, bool animate);
    /// Hides the object at this path. If `animate` is true, first plays the object's closing animation. When this
    /// animation ends, all objects in the list are hidden, not only this one.
    void Hide(const std::string& path, bool animate);
    void Clear() { keyValuePairs.clear(); }

    SceneObject* Find(const std::string& path) const;

private:
    /// Loads the object at this path, and makes it as large as its parent. Returns null if the object template is
    /// missing or has no `RectTransform`.
    SceneObject* SetGameObjectToDynamic(const std::string& path, Transform* root);
    void _playDynamicUIAnimation(SceneObject& object, bool active);
    void HideAll();

    /// The loaded objects, whether they are visible or not.
    std::vector<PooledUIObject> keyValuePairs;
};

}  // namespace Quillory
