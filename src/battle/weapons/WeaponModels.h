#pragma once

namespace Quillory {

class GameEntity;
class Material;

/// Replaces the actor's weapon models, muzzles and muzzle flashes with those of its current weapon. Keeps the old ones
/// if the new skin has no mount points. Also keeps them if `changemodel` isn't set in the weapon's table row, unless
/// the actor is a monster.
void SetWeaponModel(GameEntity& actor);
/// Switches the material's shader to its lowest level of detail. This affects all materials that use the shader. Does
/// nothing if `material` is null.
void SetShaderLOD(const Material* material);

}  // namespace Quillory
