#pragma once

namespace Quillory {

class GameEntity;
class Material;

/// Replaces the actor's weapon models, muzzles and muzzle flashes with those of its current weapon. Keeps the old ones
/// if the new skin has no mount points or, except for monsters, if the weapon's row doesn't set `changemodel`.
void SetWeaponModel(GameEntity& actor);
/// Switches the material's shader to its lowest level of detail. This affects all materials that use the shader. Does
/// nothing if `material` is null.
void SetShaderLOD(const Material* material);

}  // namespace Quillory
