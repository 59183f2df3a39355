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

/// The component of the object at a path below another, or that object itself.
template <class T = SceneObject>
T* Find(const SceneObject* parent, std::string_view path) {
    const Transform* child = parent ? parent->GetTransform().Find(path) : nullptr;
    if (!child) return nullptr;
    if constexpr (std::is_same_v<T, SceneObject>) return &child->Object();
    else return child->Object().template GetComponent<T>();
}

// There are three ways to hide an element. None undoes another, so that each element keeps its own.

/// Switches an object on or off.
inline void Show(const Ref<SceneObject>& object, bool shown) {
    if (object) object->SetActive(shown);
}
/// Switches the object of a component or transform on or off.
template <class T>
void Show(const Ref<T>& part, bool shown) {
    if (part) part->Object().SetActive(shown);
}
/// Switches the object at a path below another on or off.
void ShowChild(const SceneObject* parent, std::string_view path, bool shown);
/// Shows the first `count` objects and hides the others.
void ShowFirst(std::span<const Ref<SceneObject>> objects, int64_t count);

/// Moves an object out of view and back: it runs on meanwhile.
void ShowByMoving(const Ref<SceneObject>& object, bool shown);

/// Puts a marker at its parent's origin, or far off the screen.
void ShowAtOrigin(Transform* marker, bool shown);

/// Sets the opacity of the object's canvas group, if it has one.
void SetAlpha(SceneObject* object, float alpha);
/// Sets the opacity of a graphic. One on a canvas needs no new mesh for that.
void Fade(Graphic& graphic, float alpha);
void Fill(const Ref<Image>& image, float part);
void SetState(const Ref<TagStateOperation>& looks, int state);
/// Gives a graphic the colour of a table row, 0 to 255 for each part; a row without one changes nothing.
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
/// Writes the text of this key in a file of the player's language.
void WriteLocalized(const Ref<Label>& label, const std::string& key, const std::string& file);

}  // namespace HudUtil

}  // namespace Quillory
