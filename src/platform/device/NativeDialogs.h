#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

struct NativeAlert {
    /// The look of a dialog: `Alert` is that of iOS, `LightMaterial` that of Android.
    enum class Style { Alert, LightMaterial };
    enum class Role { Default, Negative, Positive };
    struct Button {
        std::string label;
        Role role;
        Delegate<void()> onClick;
    };

    int id = 0;
    Style style = Style::Alert;
    std::string title;
    std::string message;
    bool cancelable = false;
    std::vector<Button> buttons;
};

/// The system's own dialogs: `Service<NativeDialogs>()`. The default shows none.
class NativeDialogs {
public:
    virtual ~NativeDialogs() = default;
    virtual void Show(const NativeAlert&) {}
    /// Closes a dialog. Comes from within a button's callback.
    virtual void Close(int /*id*/) {}
};

}  // namespace Quillory
