#pragma once

#include "engine/render/LODGroup.h"

namespace Quillory {

/// Switches a model between its levels of detail for the lobby and those for battles.
class LODGroupController final : public Component {
public:
    Ref<LODGroup> InLobbyLodGroup, InGameLodGroup;

    FIELDS(LODGroupController, InLobbyLodGroup, InGameLodGroup)

    void EnbleLobbyLODGroup() { Choose(InLobbyLodGroup, InGameLodGroup); }
    void EnbleInGameLODGroup() { Choose(InGameLodGroup, InLobbyLodGroup); }

private:
    static void Choose(const Ref<LODGroup>& shown, const Ref<LODGroup>& hidden);
};

}  // namespace Quillory
