#include "battle/weapons/bullets/Impacts.h"

#include "battle/actors/state/ActorDataComponent.h"
#include "battle/effects/EffectLevelManager.h"
#include "core/managers/Manager.h"
#include "render/audio/AudioManager.h"

namespace Quillory::Impacts {

void PlaySound(int32_t clipId, const Vector3& position, const GameEntity* owner) {
    auto* audio = clipId != 0 ? Manager::Get<AudioManager>() : nullptr;
    if (audio) audio->PlaySoundByClipID(clipId, position, false, !owner || !owner->isLocalPlayer(), 0, 5);
}

void ShowEffect(const std::string& path, const Vector3& position, const GameEntity* owner) {
    auto* effects = path.empty() ? nullptr : EffectLevelManager::sharedInstance();
    if (effects) effects->AddEffect(path, owner, position);
}

}  // namespace Quillory::Impacts
