#pragma once

#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A stage that destroys all windows when it is left, except tutorial windows and full-screen masks.
class WndStage : public IStage {
public:
    using IStage::IStage;

    void OnExit(const ScriptValues& args) override;
};

}  // namespace Quillory
