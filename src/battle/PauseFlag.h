#pragma once

#include "core/events/Subscriptions.h"

namespace Quillory {

/// Whether the battle is paused. Follows the pause event between `ListenForPauses` and `Clear`; at all other times, it
/// is false.
class PauseFlag final : public Tracked {
public:
    void ListenForPauses();
    void Clear();
    explicit operator bool() const { return mPaused; }

private:
    void OnPause(const Event& event);

    bool mPaused = false;
    Subscriptions mEvents;
};

}  // namespace Quillory
