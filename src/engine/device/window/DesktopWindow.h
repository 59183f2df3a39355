#pragma once

#include "engine/application/Screen.h"

struct SDL_Window;

namespace Quillory {

/// A surface with an OpenGL ES 3.1 context, which is current while it lives. One at a time.
class DesktopWindow {
public:
    enum class Kind {
        OnDisplay,
        /// Needs no display.
        Unseen,
    };

    /// Throws `Error` with the reason.
    DesktopWindow(Kind kind, Resolution size);
    DesktopWindow(const DesktopWindow&) = delete;
    ~DesktopWindow();

    bool Seen() const { return mKind == Kind::OnDisplay; }
    bool Minimised() const;
    /// In pixels.
    Resolution Size() const;
    Resolution DisplaySize() const;
    /// How many pictures of the display each `Swap` waits for, where it can.
    void Swap(int verticalSync);

private:
    void Open(Resolution size);
    bool FitIntoDisplay(Resolution& size) const;
    void Close();

    Kind mKind;
    SDL_Window* mWindow = nullptr;
    void* mContext = nullptr;
    int mVerticalSync = -1;
};

}  // namespace Quillory
