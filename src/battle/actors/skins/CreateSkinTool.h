#pragma once

#include <memory>

#include "battle/actors/skins/SkinTexts.h"
#include "core/managers/IManager.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class SimpleEntity;

/// Stores the effects of suits, and models that are destroyed when memory is released.
class CreateSkinTool final : public IManager {
public:
    static CreateSkinTool* Instance();

    std::vector<std::shared_ptr<SimpleEntity>> simpleModelEntitys;

    bool Init() override { return true; }
    void Terminate() override { ReleaseMemory(); }

    /// Returns the effects of all suits. Reads them from the game config on the first call.
    const std::vector<SuitSkinGfxInfo>& GetSuitSkinInfos();
    void ReleaseMemory();
    /// Does nothing: models in windows keep their skins.
    void SwitchSkinDoNotCombine(SimpleEntity*, std::span<const PbProtocol::SkinInfosData* const>, const std::string&,
                                int32_t) {}

private:
    std::optional<std::vector<SuitSkinGfxInfo>> suitSkinGfxInfos;
};

}  // namespace Quillory
