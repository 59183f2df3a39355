#include "battle/actors/skins/CreateSkinTool.h"

#include "battle/actors/views/LobbyModels.h"
#include "core/managers/Manager.h"

namespace Quillory {

CreateSkinTool* CreateSkinTool::Instance() {
    return Manager::Get<CreateSkinTool>();
}

const std::vector<SuitSkinGfxInfo>& CreateSkinTool::GetSuitSkinInfos() {
    if (!suitSkinGfxInfos) suitSkinGfxInfos = SkinTexts::ParseSuits(SkinTexts::Config("skin_suit_gfx"));
    return *suitSkinGfxInfos;
}

void CreateSkinTool::ReleaseMemory() {
    for (size_t i = 0; i < simpleModelEntitys.size(); ++i) {
        if (const auto model = std::exchange(simpleModelEntitys[i], nullptr)) model->Destroy();
    }
}

}  // namespace Quillory
