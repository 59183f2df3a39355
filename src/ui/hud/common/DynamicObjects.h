#pragma once

#include <vector>

#include "core/events/Subscriptions.h"
#include "ui/hud/common/HudPiece.h"

namespace Quillory {

/// The objects that actions load into a window, one for each path, as large as the rectangle that holds them.
class DynamicObjects : public Tracked {
public:
    /// Shows and hides objects in the holder as actions ask, without animations when the window has none.
    void Follow(Subscriptions& events, const Ref<Transform>& holder, bool animates);

    /// Shows the object of this path. With `animate` its `AnimationOperation` plays. The end of any closing hides all.
    void Show(const std::string& path, Transform* root, bool animate);
    void Hide(const std::string& path, bool animate);
    void Clear() { keyValuePairs.clear(); }

    SceneObject* Find(const std::string& path) const;

private:
    /// Loads the object of this path; none for a template that is missing or has no rectangle.
    SceneObject* SetGameObjectToDynamic(const std::string& path, Transform* root);
    void _playDynamicUIAnimation(SceneObject& object, bool active);
    void HideAll();

    std::vector<HudPiece> keyValuePairs;
};

}  // namespace Quillory
