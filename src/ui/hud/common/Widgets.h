#pragma once

#include <span>
#include <string>
#include <vector>

#include "engine/scene/SceneObject.h"
#include "engine/text/Label.h"
#include "engine/ui/Graphic.h"

namespace Quillory {

class Image;
class TagStateOperation;

/// Helpers for the elements of a view. Null elements are ignored.
namespace HudUtil {

/// Returns the object at `path` below `parent`, or that object's component `T`. Null if there is none.
template <class T = SceneObject>
T* Find(const SceneObject* parent, std::string_view path) {
    const Transform* child = parent ? parent->GetTransform().Find(path) : nullptr;
    if (!child) return nullptr;
    if constexpr (std::is_same_v<T, SceneObject>) return &child->Object();
    else return child->Object().template GetComponent<T>();
}

// There are three ways to hide an element: `Show` deactivates it, `ShowByMoving` moves it away, and `MoveOffScreen`
// moves it to a fixed position off the screen. They don't undo each other, so always use the same one for an element.

/// Activates or deactivates an object.
inline void Show(const Ref<SceneObject>& object, bool visible) {
    if (object) object->SetActive(visible);
}
/// Activates or deactivates the object to which a component or transform belongs.
template <class T>
void Show(const Ref<T>& component, bool visible) {
    if (component) component->Object().SetActive(visible);
}
/// Activates or deactivates the object at `path` below `parent`.
void ShowChild(const SceneObject* parent, std::string_view path, bool visible);
/// Shows the first `count` objects and hides the others.
void ShowFirst(std::span<const Ref<SceneObject>> objects, int64_t count);

/// Moves an object out of view, or back. The object stays active.
void ShowByMoving(const Ref<SceneObject>& object, bool visible);

/// Shows a marker by moving it to its parent's origin.
void MoveToOrigin(Transform* marker);
/// Hides a marker by moving it far off the screen.
void MoveOffScreen(Transform* marker);
/// Calls `MoveToOrigin` if `visible` is true, otherwise `MoveOffScreen`.
inline void ShowAtOrigin(Transform* marker, bool visible) {
    visible ? MoveToOrigin(marker) : MoveOffScreen(marker);
}

/// Sets the opacity of the object's canvas group, if it has one.
void SetAlpha(SceneObject* object, float alpha);
/// Sets a graphic's opacity. If the graphic is on a canvas, its mesh isn't rebuilt.
void Fade(Graphic& graphic, float alpha);
void Fill(const Ref<Image>& image, float ratio);
void SetState(const Ref<TagStateOperation>& states, int state);
/// Applies a colour from a table row, with components from 0 to 255. Does nothing if the row contains no colour.
template <class Parts>
void Tint(Graphic* graphic, const Parts& rgb) {
    if (graphic && rgb) graphic->SetColor(Color{rgb->x / 255.0f, rgb->y / 255.0f, rgb->z / 255.0f, 1});
}

inline void Write(const Ref<Label>& label, std::string_view text) {
    if (label) label->SetText(text);
}
template <class... Arguments>
void WriteFormat(const Ref<Label>& label, std::string_view format, const Arguments&... arguments) {
    if (label) label->SetTextFormat(format, arguments...);
}
/// Shows the localized text with this key from the language file `file`.
void WriteLocalized(const Ref<Label>& label, const std::string& key, const std::string& file);

}  // namespace HudUtil

}  // namespace Quillory
