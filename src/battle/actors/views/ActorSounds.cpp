#include "battle/actors/views/ActorSounds.h"

#include "render/audio/AudioManager.h"

namespace Quillory {

uint32_t PlayActorSound(int32_t musicId, const Vector3& position, bool other) {
    constexpr int32_t kMaxDistance = 0, kMinDistance = 5;
    auto* audio = AudioManager::sharedInstance();
    return audio ? audio->PlaySoundByClipID(musicId, position, false, other, kMaxDistance, kMinDistance) : 0;
}

}  // namespace Quillory
