#pragma once

#include "core/managers/GlobalConst.h"
#include "core/managers/IManager.h"
#include "engine/base/NotBuiltYet.h"

namespace Quillory {

/// Applies the player's choice between picture and speed.
class QualityLevelManager final : public IManager {
public:
    bool Init() override { return true; }
    void Terminate() override {}

    /// Stores the choice and sets the lengths of frames and fixed steps.
    void SetQuality(QualityEnum quality, FPSEnum fps, int32_t shadow, int32_t pp, int32_t ssao, int32_t fsr);

    /// Whether scenes merge their meshes.
    static bool EnableStaticCombine() { return true; }
    void UpdateSceneRelatedEffects(QualityEnum) { NotBuiltYet("QualityLevelManager::UpdateSceneRelatedEffects"); }
    /// That of battles, and that of the lobby.
    void SetScaleScreenResolution() { NotBuiltYet("QualityLevelManager::SetScaleScreenResolution"); }
    void SetNativeScreenResolution() { NotBuiltYet("QualityLevelManager::SetNativeScreenResolution"); }
    void SetOutlineActive(bool) { NotBuiltYet("QualityLevelManager::SetOutlineActive"); }
    void SetOutlineActivePVE(bool) { NotBuiltYet("QualityLevelManager::SetOutlineActivePVE"); }
};

}  // namespace Quillory
