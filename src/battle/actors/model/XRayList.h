#pragma once

namespace Quillory {

class GameEntity;
class Renderer;

/// Enemies are drawn once more where a wall hides them; for anybody else these do nothing.
void AddRenderToXRayList(const GameEntity& entity, Renderer& renderer);
void RemoveRenderFromXRayList(const GameEntity& entity, Renderer& renderer);

}  // namespace Quillory
