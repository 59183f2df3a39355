#pragma once

#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

class Component;

/// Functions for showing and hiding objects and windows. Moving an object out of view is cheaper than deactivating it.
struct UIGameObjectExt {
    /// Activates or deactivates an object, unless it is already in that state.
    static void SetActiveExt(SceneObject& object, bool active) { Quillory::SetActiveExt(&object, active); }
    /// Shows or hides an object by moving it; see `SetActiveByLocal`.
    static void UIItemSetActiveExt(SceneObject& object, bool active) { SetActiveByLocal(object, active); }
    /// Shows or hides a window's root. A hidden root stays active, and its components keep running, but it is moved out
    /// of view and made transparent, and its input, particles and animations are disabled. When the root is shown
    /// again, its labels are updated to the current language.
    static void UIWindowSetActiveExt(SceneObject& root, bool active);

    /// Returns the component through which the object's text can be set: the proxy if the text belongs to a proxy,
    /// otherwise the label. Null if there is neither.
    static Component* GetTMPComponent(const Component& component);
    /// If the object has a `TMPTextProxy`, returns the object of the proxy's current label. In all other cases, returns
    /// `object` itself.
    static SceneObject& GetGameObject(SceneObject& object);
    static SceneObject& GetGameObject(const Component& component);
};

}  // namespace Quillory
