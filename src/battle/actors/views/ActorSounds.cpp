#include "battle/actors/views/ActorSounds.h"

#include "core/managers/Manager.h"
#include "render/audio/AudioManager.h"

namespace Quillory {

uint32_t PlayActorSound(int32_t musicId, const Vector3& position, bool other) {
    constexpr int32_t kMaxDistance = 0, kMinDistance = 5;
    auto* audio = Manager::Get<AudioManager>();
    return audio ? audio->PlaySoundByClipID(musicId, position, false, other, kMaxDistance, kMinDistance) : 0;
}

}  // namespace Quillory
