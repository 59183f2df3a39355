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

// Functions that change the look of models, materials and scenery. They do nothing if the pointer is null.

enum class RenderingMode { Opaque = 0, Transparent = 1 };

void SetMaterialRenderingMode(Material* material, RenderingMode mode);
/// Sets the material's rendering mode and opacity. If the material is always transparent, only sets its opacity.
void FadeMaterial(Material* material, RenderingMode mode, float alpha);
/// Temporarily replaces the material's shader. `RestoreShader` restores the original one.
void ReplaceShader(Material* material, const std::string& name);
void RestoreShader(Material* material);
/// Turns the second directional light on or off for the object and its active children. Each renderer gets its own copy
/// of the material.
void Enable2ndDirlight(SceneObject* object, bool bEnable);
/// Sets the layer of the object and its active descendants.
void SetLayerAndAllChildren(Transform* root, int32_t layer);
/// Sets the layer of the object and its active descendants. Does nothing if the object itself is already on that layer.
void SetLayerAndAllChildrenExt(Transform* root, int32_t layer);

void EnableLobbyLODGroup(SceneObject* object);
void EnableInGameLODGroup(SceneObject* object);
void EnableLut(bool bEnable);
/// Makes parts of the scenery opaque if `enable` is true, otherwise transparent.
void SetRenders(std::span<const Ref<OcclusionMeshRenders>> occluders, bool enable);
/// Returns the component that combines the battle's scenery meshes. May be null.
MeshCombiner* GetSceneMCSManager();
/// Makes the camera use the lobby's renderer in the scenes "Lobby" and "Entry", and the battle's renderer elsewhere.
void SetCameraRendererBySceneName(Camera* camera);

/// Returns the first skinned renderer on or below the object, even if it is inactive.
SkinnedMeshRenderer* GetSkinnedMeshRendererInChildren(SceneObject* object);
/// Changes the texture of a weapon's first renderer. Does nothing if the texture doesn't exist.
void ChangeWeaponBaseMap(SceneObject* weaponObject, const std::string& path);
/// Changes the material of a weapon's first renderer. Does nothing if the material doesn't exist.
void SeteWeaponMater(SceneObject* weaponObject, const std::string& path);
/// Returns the colour that represents a class type, a number from 1 to 4. White for any other number. Currently unused.
Color GetTankColor(int32_t classType);
/// Always throws `Error`: meshes have no colour.
void SetMeshColor(Mesh* mesh, const Color& color);

/// Loads all assets that the object uses, so that the game doesn't stutter when the object first appears.
void TouchPreLoadObj(SceneObject* obj, bool isTouchUnEnabledObj);
/// Loads all assets that a template uses, by creating an inactive copy of it.
void TouchPreLoadObj(const ObjectTemplate& asset);

}  // namespace Quillory
