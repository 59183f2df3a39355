/*
 * Clears the windows of four layers and the pre-created ones when a stage exits, before the base
 * class's own exit.
 */
#include "ui/framework/windows/WndStage.h"

#include "core/managers/Manager.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

void WndStage::OnExit(const ScriptValues&) {
    if (auto* windows = Manager::Get<UIManager>()) {
        windows->EnableAutoGC(false);
        // Windows of type `Tutorial` and `FullScreenMask` aren't covered by this loop.
        for (const WindowType type : {WindowType::Normal, WindowType::Fixed, WindowType::Hint, WindowType::Notice}) {
            windows->DestroyWindows(type);
        }
        windows->ClearPreCreateWindow();
        windows->EnableAutoGC(true);
    }
    IStage::OnExit({});
}

}  // namespace Quillory
