#pragma once

#include "engine/application/Screen.h"

struct SDL_Window;

namespace Quillory {

/// A window with an OpenGL ES 3.1 context, which is current as long as the window exists. Only one may exist at a time.
class DesktopWindow {
public:
    enum class Kind {
        OnDisplay,
        /// An invisible window, which needs no display.
        Offscreen,
    };

    /// Throws `Error` if the window or its context can't be created.
    DesktopWindow(Kind kind, Resolution size);
    DesktopWindow(const DesktopWindow&) = delete;
    ~DesktopWindow();

    bool UsesDisplay() const { return mKind == Kind::OnDisplay; }
    bool Minimised() const;
    /// Returns the size in pixels.
    Resolution Size() const;
    Resolution DisplaySize() const;
    /// Shows the frame. `verticalSync` is the number of display refreshes to wait for, if the system supports this.
    void Swap(int verticalSync);

private:
    /// Creates the window and its OpenGL context. Throws `Error` if this fails.
    void Open(Resolution size);
    bool FitIntoDisplay(Resolution& size) const;
    void Close();

    Kind mKind;
    SDL_Window* mWindow = nullptr;
    void* mContext = nullptr;
    int mVerticalSync = -1;
};

}  // namespace Quillory
