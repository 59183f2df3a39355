#pragma once

#include "core/managers/GlobalConst.h"
#include "core/managers/IManager.h"

namespace Quillory {

/// Applies the player's choice between picture and speed.
class QualityLevelManager final : public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    /// Stores the choice and sets the lengths of frames and fixed steps.
    void SetQuality(QualityEnum quality, FPSEnum fps, int32_t shadow, int32_t pp, int32_t ssao, int32_t fsr);
};

}  // namespace Quillory
