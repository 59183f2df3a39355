#pragma once

#include "assets/update/StateManagerSingle.h"

namespace Quillory {

/// Reports that asset packs failed to load, and lets the player retry or continue without them. No transition leads to
/// this state.
class AssetLoadWarningState final : public IState {
public:
    void Enter() override;
};

}  // namespace Quillory
