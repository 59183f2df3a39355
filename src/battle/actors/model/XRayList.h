#pragma once

namespace Quillory {

class GameEntity;
class Renderer;

/// Makes an enemy's renderer visible through walls. Does nothing for other actors.
void AddRenderToXRayList(const GameEntity& entity, Renderer& renderer);
/// Makes the renderer invisible behind walls again.
void RemoveRenderFromXRayList(const GameEntity& entity, Renderer& renderer);

}  // namespace Quillory
