#pragma once

#include "engine/text/Label.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/graphics/Image.h"
#include "ui/framework/windows/Window.h"
#include "ui/hud/common/HudUtil.h"
#include "ui/hud/common/Markers.h"

namespace Quillory {

class Animation;
class AnimationOperation;

namespace PbProtocol {
struct WeaponSkinData;
}

/// What the windows about the battle do alike. As in `HudUtil`, a missing element takes every call.
namespace InfoUtil {

/// The component, or the object itself, at a path below another.
template <class T = SceneObject>
T* Find(const SceneObject* parent, std::string_view path) {
    const Transform* child = parent ? parent->GetTransform().Find(path) : nullptr;
    if (!child) return nullptr;
    if constexpr (std::is_same_v<T, SceneObject>) return &child->Object();
    else return child->Object().template GetComponent<T>();
}

inline void Write(const Ref<Label>& label, std::string_view text) {
    if (label) label->SetText(text);
}
template <class... Arguments>
void WriteFormat(const Ref<Label>& label, std::string_view format, const Arguments&... arguments) {
    if (label) label->SetTextFormat(format, arguments...);
}
/// A text of the file "Ingame".
inline std::string Ingame(const std::string& key) {
    return HudUtil::Localize(key, "Ingame");
}

/// A place among the players, in words.
std::string RankText(int64_t rank);

/// Hides by moving out of view.
void ShowItem(SceneObject* object, bool shown);
/// Of its canvas group, if it has one.
void SetAlpha(SceneObject* object, float alpha);
void Open(const Ref<AnimationOperation>& animation);
void Close(const Ref<AnimationOperation>& animation);
/// A window's routine: one of the two, to its end.
Routine PlayThrough(Ref<AnimationOperation> animation, bool opens);
void Replay(Animation* animation);

/// A colour of a table row, 0 to 255 for each part; nothing for none.
template <class Parts>
void Tint(Graphic* graphic, const Parts& parts) {
    if (graphic && parts) graphic->SetColor(Color{parts->x / 255.0f, parts->y / 255.0f, parts->z / 255.0f, 1});
}
/// That of an id in the table of player icons, or else the table's first.
void ShowPortrait(Image* image, int32_t icon);
void ShowWeapon(const PbProtocol::WeaponSkinData& skin, Image* left, Image* right, bool nativeSize);

/// Whether the player's drags turn him.
void EnableSteering(bool enable);
/// That which a row of the game config names, if there is one.
void PlayVoice(std::string_view configRow);
void SendQuitGame();

/// Where the marker of another player stands. Off the screen during the opening, and while either is gone or dead.
Vector3 MarkerOfActor(const GameEntity* other, const HudUtil::MarkerHeight& height);

}  // namespace InfoUtil

}  // namespace Quillory
