#pragma once

#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A stage that destroys its windows when it is left, except those of the tutorial and full-screen masks.
class WndStage : public IStage {
public:
    using IStage::IStage;

    void OnExit(const ScriptValues& args) override;
};

}  // namespace Quillory
