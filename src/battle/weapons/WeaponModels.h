#pragma once

namespace Quillory {

class GameEntity;
class Material;

/// Hangs the models of the weapon that the actor's loadout names on him, with their muzzles and flashes, in place of
/// the ones that he has. Those stay for a skin without mount points, and for a weapon without `changemodel`.
void SetWeaponModel(GameEntity& actor);
/// Makes the material's shader draw with its least detail from now on; does nothing for none.
void SetShaderLOD(const Material* material);

}  // namespace Quillory
