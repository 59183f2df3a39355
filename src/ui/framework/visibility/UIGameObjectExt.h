#pragma once

#include "ui/framework/visibility/Visibility.h"

namespace Quillory {

class Component;

/// Shows and hides the objects of windows cheaply.
struct UIGameObjectExt {
    /// Switches an object on or off, but only when its flag differs.
    static void SetActiveExt(SceneObject& object, bool active) { Quillory::SetActiveExt(&object, active); }
    /// Shows or hides an object by moving it: see `SetActiveByLocal`.
    static void UIItemSetActiveExt(SceneObject& object, bool active) { SetActiveByLocal(object, active); }
    /// A hidden root stays active and its components run on. It is moved out and clear; its input, particles and
    /// animations are off. Showing it translates its texts anew.
    static void UIWindowSetActiveExt(SceneObject& root, bool active);

    /// The proxy that has borrowed the object's label, else that label, else the object's own proxy, else none.
    static Component* GetTMPComponent(const Component& component);
    /// The object itself; for one with a proxy, that of the label which the proxy has borrowed.
    static SceneObject& GetGameObject(SceneObject& object);
    static SceneObject& GetGameObject(const Component& component);
};

}  // namespace Quillory
