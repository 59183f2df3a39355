/*
 * Mirrors the pause event in a bool; clearing before subscribing drops a stale pause and prevents
 * a second subscription.
 */
#include "battle/PauseFlag.h"

namespace Quillory {

void PauseFlag::ListenForPauses() {
    Clear();
    mEvents.Listen(Quillory_ECS_UI_FightGamePause, Bind<&PauseFlag::OnPause>(this));
}

void PauseFlag::Clear() {
    mEvents.Clear();
    mPaused = false;
}

void PauseFlag::OnPause(const Event& event) {
    if (event.evtParam) mPaused = event.evtParam->bParam;
}

}  // namespace Quillory
