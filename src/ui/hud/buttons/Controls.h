#pragma once

#include <cstdint>

namespace Quillory {

class GameEntity;
enum class HideCorssType : int32_t;

/// What all buttons of the battle do alike.
namespace HudUtil {

/// Whom the camera follows in place of the player, else the player; none outside a battle.
GameEntity* ControlledEntity();
bool IsControllable(const GameEntity* entity);
/// Starts the action, or lets go of the aim of that number for an id below 1.
void addSkillRequest(GameEntity& entity, int32_t actionId, bool isInterrupt);
void EndCharge(const GameEntity& entity);
/// Of phrases, emojis and voices.
void CloseMenus();
/// Not while the player is dead.
void ActivateJoystick(bool on);
/// Whether the player's drags turn him.
void EnableSteering(bool enable);
/// Each reason hides it for itself.
void HideCrossHair(bool hide, HideCorssType reason);

/// What the three buttons of every main window do. True when a reload was asked for.
void PressJump();
bool PressReload();
void PressSettings();

}  // namespace HudUtil

}  // namespace Quillory
