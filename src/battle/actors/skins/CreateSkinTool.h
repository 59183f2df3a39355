#pragma once

#include <memory>

#include "battle/actors/skins/SkinTexts.h"
#include "core/managers/IManager.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class SimpleEntity;

/// Stores the visual effects that characters show if they wear a complete set of skins. Also destroys the models in
/// `simpleModelEntitys` when the game releases memory.
class CreateSkinTool final : public IManager {
public:
    static CreateSkinTool* Instance();

    std::vector<std::shared_ptr<SimpleEntity>> simpleModelEntitys;

    bool Init() override { return true; }
    void Terminate() override { ReleaseMemory(); }

    /// Returns all sets of skins that have special effects. Reads them from the game config on the first call.
    const std::vector<SuitSkinGfxInfo>& GetSuitSkinInfos();
    void ReleaseMemory();
    /// Called by scripts to change the skins of a model in a window. Does nothing, because this isn't supported.
    void SwitchSkinDoNotCombine(SimpleEntity*, std::span<const PbProtocol::SkinInfosData* const>, const std::string&,
                                int32_t) {}

private:
    std::optional<std::vector<SuitSkinGfxInfo>> suitSkinGfxInfos;
};

}  // namespace Quillory
