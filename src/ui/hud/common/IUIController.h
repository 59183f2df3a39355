#pragma once

#include "ui/hud/common/IUIView.h"

namespace Quillory {

/// One area of a battle window's behaviour. Most derive from `UIController`.
class IUIController {
public:
    virtual void CreateView(IUIView& view) = 0;
    virtual void CloseView() = 0;
    virtual void OnHide() = 0;
    /// Called in each frame from show to hide.
    virtual void Update() = 0;

protected:
    ~IUIController() = default;
};

}  // namespace Quillory
