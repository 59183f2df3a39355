#include "ui/hud/common/Icons.h"

#include "protocol/messages/TablesGToP.h"
#include "protocol/messages/TablesQToW.h"
#include "protocol/profile/TableValues.h"
#include "ui/framework/helpers/ImageHelpers.h"

namespace Quillory::HudUtil {

void ShowPortrait(Image* image, int32_t icon) {
    const auto* row = Tables().GetPlayerIconInfosDataByID(icon);
    if (const auto& all = Tables().GetPlayerIconInfosInfos(); !row && !all.empty()) row = &*all.begin();
    if (row) SetImage(image, row->icon);
}

void ShowWeapon(const PbProtocol::WeaponSkinData& skin, Image* left, Image* right, bool nativeSize) {
    SetWeaponImage(skin.icon_filename, left, nullptr, nativeSize);
    SetWeaponImage(skin.icon_filename_right, right, nullptr, nativeSize);
}

}  // namespace Quillory::HudUtil
