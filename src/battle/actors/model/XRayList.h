#pragma once

namespace Quillory {

class GameEntity;
class Renderer;

/// Makes an enemy's renderer visible through walls. Does nothing for other actors.
void AddRenderToXRayList(const GameEntity& entity, Renderer& renderer);
/// Undoes `AddRenderToXRayList`.
void RemoveRenderFromXRayList(const GameEntity& entity, Renderer& renderer);

}  // namespace Quillory
