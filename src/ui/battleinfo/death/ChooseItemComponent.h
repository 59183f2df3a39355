#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// The choice in a list that scrolls sideways. Nothing in the game uses it.
class ChooseItemComponent {
public:
    ChooseItemComponent(SceneObject& scrollObject, RectTransform& content, SceneObject* prefab)
        : mScrollRect(scrollObject.GetComponent<ScrollRect>()), Content(&content), Prefab(prefab) {}

    Ref<ScrollRect> mScrollRect;
    Ref<RectTransform> Content;
    Ref<SceneObject> Prefab, CurrentObj;
    /// Called with the last item and the new one.
    Delegate<void(SceneObject*, SceneObject*)> SetCurrentCallBack;

    /// Chooses an item. False for the one that is chosen already, unless it is forced.
    bool SetCurrent(SceneObject* item, bool force);
    void OnClickToSelect(SceneObject* item) { SetCurrent(item, false); }
    /// Scrolls to the chosen item; ahead of the layout, as soon as the second, called each frame, finds that done.
    void AutoSetContentPosByCurrent();
    void UpdateForAutoSetPos();

private:
    bool m_IsNeedAutoSetPos = false;
};

}  // namespace Quillory
