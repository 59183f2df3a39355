#pragma once

#include <cstdint>
#include <string>

#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

/// What is seen and heard of a skill at a place, and ends by itself. An empty path and an id below 1 are nothing.
namespace SkillShow {

void Effect(const std::string& path, const Vector3& position);
void Sound(int32_t clipId, const Vector3& position);
void ShootSound(const PbProtocol::BulletInfosData& bullet, const Vector3& position);
void Explosion(const PbProtocol::BulletInfosData& bullet, const Vector3& position);

}  // namespace SkillShow

}  // namespace Quillory
