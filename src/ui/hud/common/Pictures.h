#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class Image;

/// Pictures that the config tables name. Nothing happens without an image.
namespace HudUtil {

/// That of an id in the table of player icons, or else the table's first.
void ShowPortrait(Image* image, int32_t icon);
/// A weapon's picture comes in two halves.
void ShowWeapon(const PbProtocol::WeaponSkinData& skin, Image* left, Image* right, bool nativeSize);

}  // namespace HudUtil

}  // namespace Quillory
