#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class Image;

/// Pictures that the config tables name. Nothing happens without an image.
namespace HudUtil {

/// Shows the player icon of this id, or else the first of the table.
void ShowPortrait(Image* image, int32_t icon);
/// Shows the picture of a weapon, which comes in two halves.
void ShowWeapon(const PbProtocol::WeaponSkinData& skin, Image* left, Image* right, bool nativeSize);

}  // namespace HudUtil

}  // namespace Quillory
