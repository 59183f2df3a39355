#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// Plays one-shot effects and sounds for a skill. Ignores empty paths and IDs less than 1.
namespace SkillEffects {

void ShowEffect(const std::string& path, const Vector3& position);
void PlaySound(int32_t clipId, const Vector3& position);
void PlayShootSound(const PbProtocol::BulletInfosData& bullet, const Vector3& position);
void ShowExplosion(const PbProtocol::BulletInfosData& bullet, const Vector3& position);

}  // namespace SkillEffects

}  // namespace Quillory
