#pragma once

#include "assets/update/StateManagerSingle.h"

namespace Quillory {

/// A notice of packs that failed which also lets the player go on without them. No transition leads here.
class AssetLoadWarningState final : public IState {
public:
    void Enter() override;
};

}  // namespace Quillory
