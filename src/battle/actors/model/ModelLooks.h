#pragma once

#include <span>
#include <string>

#include "engine/base/Ref.h"
#include "engine/math/Color.h"

namespace Quillory {

class Camera;
class Material;
class Mesh;
class MeshCombiner;
class ObjectTemplate;
class OcclusionMeshRenders;
class SceneObject;
class SkinnedMeshRenderer;
class Transform;

// Switches of how models, materials and scenery look. Those that take a pointer do nothing for none.

enum class RenderingMode { Opaque = 0, Transparent = 1 };

void SetMaterialRenderingMode(Material* material, RenderingMode mode);
/// Sets the material's mode, and how much of its surface is seen.
void FadeMaterial(Material* material, RenderingMode mode, float alpha);
/// Gives the material another shader for a while, and back the one that it came with.
void WearShader(Material* material, const std::string& name);
void WearOwnShader(Material* material);
/// Switches the second light for the object and the active ones below it; each renderer gets a material of its own.
void Enable2ndDirlight(SceneObject* object, bool bEnable);
/// Sets the layer of the object and the active ones below it. The second form does nothing when the root has the layer.
void SetLayerAndAllChildren(Transform* root, int32_t layer);
void SetLayerAndAllChildrenExt(Transform* root, int32_t layer);

void EnableLobbyLODGroup(SceneObject* object);
void EnableInGameLODGroup(SceneObject* object);
void EnableLut(bool bEnable);
/// Lets scenery look as usual, or be seen through.
void SetRenders(std::span<const Ref<OcclusionMeshRenders>> occluders, bool enable);
/// What has merged the scenery of the battle; may be none.
MeshCombiner* GetSceneMCSManager();
/// Gives the camera the lobby's renderer in the scenes "Lobby" and "Entry", else the battle's.
void SetCameraRendererBySceneName(Camera* camera);

/// The first skinned renderer at or below the object, also among the inactive.
SkinnedMeshRenderer* GetSkinnedMeshRendererInChildren(SceneObject* object);
/// Changes the look of a weapon's first renderer; an asset that is not there changes nothing.
void ChangeWeaponBaseMap(SceneObject* weaponObject, const std::string& path);
void SeteWeaponMater(SceneObject* weaponObject, const std::string& path);
Color GetTankColor(int32_t classType);
/// Throws `Error`: meshes have no colour of their own.
void SetMeshColor(Mesh* mesh, const Color& color);

/// Loads all that the object shows and plays, ahead of its first picture.
void TouchPreLoadObj(SceneObject* obj, bool isTouchUnEnabledObj);
/// Loads all that a template shows and plays, on a copy that never wakes up.
void TouchPreLoadObj(const ObjectTemplate& asset);

}  // namespace Quillory
