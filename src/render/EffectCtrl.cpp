/*
 * Plays and stops the animations of an effect, skipping null references. Pause clears mStarted, so
 * that the next Init plays them again.
 */
#include "render/EffectCtrl.h"

#include "engine/scene/ComponentClass.h"

namespace Quillory {

void EffectCtrl::Init(const std::string& path, bool) {
    if (mStarted) return;
    if (!path.empty()) mPath = path;
    for (const auto& animation : animations) {
        if (animation) animation->Play();
    }
    mStarted = true;
}

void EffectCtrl::Pause() {
    for (const auto& animation : animations) {
        if (animation) animation->Stop();
    }
    mStarted = false;
}

REGISTER_COMPONENT(EffectCtrl)

}  // namespace Quillory
