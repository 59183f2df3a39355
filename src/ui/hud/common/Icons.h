#pragma once

#include "protocol/messages/Forward.h"

namespace Quillory {

class Image;

/// Shows images listed in the config tables. Does nothing if the `Image` is null.
namespace HudUtil {

/// Shows a player icon by its ID. If the ID is unknown, shows the table's first icon.
void ShowPortrait(Image* image, int32_t icon);
/// Shows a weapon, whose image consists of a left and a right half.
void ShowWeapon(const PbProtocol::WeaponSkinData& skin, Image* left, Image* right, bool nativeSize);

}  // namespace HudUtil

}  // namespace Quillory
