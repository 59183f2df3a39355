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

/// What the battle's windows do with the elements of a view. Nothing happens for a missing one.
namespace HudUtil {

/// The component, or the object itself, at a path below another.
template <class T = SceneObject>
T* Find(const SceneObject* parent, std::string_view path) {
    const Transform* child = parent ? parent->GetTransform().Find(path) : nullptr;
    if (!child) return nullptr;
    if constexpr (std::is_same_v<T, SceneObject>) return &child->Object();
    else return child->Object().template GetComponent<T>();
}

// There are three ways to hide an element. None undoes another, so that each element keeps its own.

/// Switches it on or off.
inline void Show(const Ref<SceneObject>& object, bool shown) {
    if (object) object->SetActive(shown);
}
/// The object of a component or transform.
template <class T>
void Show(const Ref<T>& part, bool shown) {
    if (part) part->Object().SetActive(shown);
}
/// The object at a path below another.
void ShowChild(const SceneObject* parent, std::string_view path, bool shown);
/// The first so many of them; the others are hidden.
void ShowFirst(std::span<const Ref<SceneObject>> objects, int64_t count);

/// Moves it out of view and back: it runs on meanwhile.
void ShowByMoving(const Ref<SceneObject>& object, bool shown);

/// Puts a marker at its parent's origin, or far off the screen.
void ShowAtOrigin(Transform* marker, bool shown);

/// Of the object's canvas group, if it has one.
void SetAlpha(SceneObject* object, float alpha);
/// On a canvas without a new mesh.
void Fade(Graphic& graphic, float alpha);
void Fill(const Ref<Image>& image, float part);
void SetState(const Ref<TagStateOperation>& looks, int state);
/// A colour of a table row, 0 to 255 for each part; nothing for none.
template <class Parts>
void Tint(Graphic* graphic, const Parts& parts) {
    if (graphic && parts) graphic->SetColor(Color{parts->x / 255.0f, parts->y / 255.0f, parts->z / 255.0f, 1});
}

inline void Write(const Ref<Label>& label, std::string_view text) {
    if (label) label->SetText(text);
}
template <class... Arguments>
void WriteFormat(const Ref<Label>& label, std::string_view format, const Arguments&... arguments) {
    if (label) label->SetTextFormat(format, arguments...);
}
/// The text of that key in a file of the player's language.
void WriteLocalized(const Ref<Label>& label, const std::string& key, const std::string& file);

}  // namespace HudUtil

}  // namespace Quillory
