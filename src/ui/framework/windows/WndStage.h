#pragma once

#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// Base class for stages with windows. When the game leaves the stage, all windows are destroyed, except tutorial
/// windows and full-screen masks.
class WndStage : public IStage {
public:
    using IStage::IStage;

    void OnExit(const ScriptValues& args) override;
};

}  // namespace Quillory
