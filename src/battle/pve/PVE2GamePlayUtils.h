#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;

/// What the systems of the monster mode share. `scene` is the scene entity.
namespace PVE2GamePlayUtils {

/// The logic clock in milliseconds; 0 before the round has started.
int64_t GetServerLogicTimeSinceStart(const GameEntity& scene);
int64_t GetServerLogicTimeSinceBossFightStart(const GameEntity& scene);

/// The crowd goes and none comes while a boss lives.
void SetBossFightState(GameEntity& scene);
void ResotreBossFightState(GameEntity& scene);

}  // namespace PVE2GamePlayUtils

}  // namespace Quillory
