#pragma once

#include "core/events/Subscriptions.h"

namespace Quillory {

/// Whether the battle is paused, as its event says from `Listen` to `Clear` or the flag's end.
class PauseFlag final : public Tracked {
public:
    void Listen();
    void Clear();
    explicit operator bool() const { return mPaused; }

private:
    void OnPause(const Event& event);

    bool mPaused = false;
    Subscriptions mEvents;
};

}  // namespace Quillory
