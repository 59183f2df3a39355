#pragma once

#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// Controls one area of a battle window. Most implementations derive from `UIController`.
class IUIController {
public:
    virtual void CreateView(IUIView& view) = 0;
    virtual void CloseView() = 0;
    virtual void OnHide() = 0;
    /// Called every frame while the window is shown.
    virtual void Update() = 0;

protected:
    ~IUIController() = default;
};

}  // namespace Quillory
