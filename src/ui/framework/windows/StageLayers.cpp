#include "ui/framework/windows/StageLayers.h"

#include "core/lua/binding/ScriptExport.h"
#include "engine/base/Runtime.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

namespace {

/// Layers rendered by the UI camera.
struct StageLayers {
    std::vector<std::string> UICameraLayerIngame = {"PackageUI", "UI"};
    std::vector<std::string> UICameraLayerInLobby = {"PackageUI", "UI", "Player_Light", "Scene_Item", "Weapon"};
    std::vector<std::string> UICameraLayerInGameover = {"PackageUI", "UI", "Player_Light"};
};

void SetCameraLayers(std::vector<std::string> StageLayers::*layers) {
    Camera* camera = UIManager::UICamera();
    if (!camera) return;
    camera->cullingMask = 0;
    for (const std::string& name : Runtime::State<StageLayers>().*layers) {
        if (const int layer = Layers::NameToLayer(name); layer >= 0) camera->cullingMask |= 1u << layer;
    }
}

void SetStageCameraMask_Gameover() {
    SetCameraLayers(&StageLayers::UICameraLayerInGameover);
}

}  // namespace

void SetStageCameraMask(bool inBattle) {
    SetCameraLayers(inBattle ? &StageLayers::UICameraLayerIngame : &StageLayers::UICameraLayerInLobby);
}

SCRIPT_TABLE(Util) {
    exports.Function<&SetStageCameraMask_Gameover>();
    exports.GameStateProperty<&StageLayers::UICameraLayerIngame>();
    exports.GameStateProperty<&StageLayers::UICameraLayerInLobby>();
    exports.GameStateProperty<&StageLayers::UICameraLayerInGameover>();
}

}  // namespace Quillory
