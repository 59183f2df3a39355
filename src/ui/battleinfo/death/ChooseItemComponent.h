#pragma once

#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/scroll/ScrollRect.h"

namespace Quillory {

/// Manages the selected item of a horizontal list. Currently unused.
class ChooseItemComponent {
public:
    ChooseItemComponent(SceneObject& scrollObject, RectTransform& content, SceneObject* prefab)
        : mScrollRect(scrollObject.GetComponent<ScrollRect>()), Content(&content), Prefab(prefab) {}

    Ref<ScrollRect> mScrollRect;
    Ref<RectTransform> Content;
    Ref<SceneObject> Prefab, CurrentObj;
    /// Called when an item is selected. Receives the previous item and the new one.
    Delegate<void(SceneObject*, SceneObject*)> SetCurrentCallBack;

    /// Selects an item. Returns false if the item was already selected, unless `force` is true.
    bool SetCurrent(SceneObject* item, bool force);
    void OnClickToSelect(SceneObject* item) { SetCurrent(item, false); }
    /// Scrolls to the selected item. If the list has no layout yet, `UpdateForAutoSetPos` scrolls to the item later.
    void AutoSetContentPosByCurrent();
    /// Must be called every frame. Scrolls to the selected item if the list had no layout yet when
    /// `AutoSetContentPosByCurrent` was called.
    void UpdateForAutoSetPos();

private:
    bool m_IsNeedAutoSetPos = false;
};

}  // namespace Quillory
