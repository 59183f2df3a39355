#pragma once

#include "ui/framework/stages/IStage.h"

namespace Quillory {

/// A stage whose windows go when it is left. Those of the tutorial and the full-screen masks stay.
class WndStage : public IStage {
public:
    using IStage::IStage;

    void OnExit(const ScriptValues& args) override;
};

}  // namespace Quillory
