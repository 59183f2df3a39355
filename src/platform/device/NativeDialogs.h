#pragma once

#include <string>
#include <vector>

#include "engine/base/Delegate.h"

namespace Quillory {

struct NativeAlert {
    /// Look of the dialog: `Alert` for iOS, `LightMaterial` for Android.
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

/// Dialogs of the operating system. Use `Service<NativeDialogs>()` to get the current implementation. The default shows
/// nothing.
class NativeDialogs {
public:
    virtual ~NativeDialogs() = default;
    virtual void Show(const NativeAlert&) {}
    /// Closes a dialog. Called from the callbacks of its buttons.
    virtual void Close(int /*id*/) {}
};

}  // namespace Quillory
