#pragma once

#include "assets/update/StateManagerSingle.h"

namespace Quillory {

/// Reports that asset packs failed to load, and lets the player retry or continue without them. Unused: no other state
/// switches to this one.
class AssetLoadWarningState final : public IState {
public:
    void Enter() override;
};

}  // namespace Quillory
