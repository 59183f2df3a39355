#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

class SceneObject;
class Transform;

// Functions that take actors' bodies from their pools. To return a body to its pool, call
// `DeallocatedGameObject` with the path of the model. If it came from `AllocatedActorModel`, the actor's ID also works.

/// Returns the path of the actor's body. If `bLookUpInGamePath` is true, returns the path of its simplified version for
/// battles (see `GetModelPathIngame`). If the ID is invalid, logs an error and returns an empty path.
std::string GetModelPathFromActorId(int32_t actorId, bool bLookUpInGamePath);
/// Returns the path of a model's simplified version for battles, or `path` if the model has none. Results are cached.
std::string GetModelPathIngame(const std::string& path, bool isWeapon);

/// Takes a model from its pool and places it at the parent's origin. Returns null if there is no such model.
SceneObject* LoadActorModel(const std::string& modelPath, Transform* parent, const std::string& name);
void PlaceActorModel(SceneObject& model, Transform* parent, const std::string& name);
/// Takes the simplified version of the actor's model from its pool, and names the object "ModelLODGroup".
SceneObject* LoadActorModel(int32_t actorId, Transform* parent);
SceneObject* AllocatedGmaeObject(const std::string& path);
void DeallocatedGameObject(const std::string& path, SceneObject* object);

/// Takes the detailed version of the actor's model from its pool, and sets its victory animation.
SceneObject* AllocatedActorModel(int32_t actorId);
void DeallocatedGameObject(int32_t actorId, SceneObject* object);

/// Replaces the clip `clipName` of the object's animator with the one at `clipPath`.
void SetActorAnimationClip(SceneObject* object, const std::string& clipPath, const std::string& clipName);

}  // namespace Quillory
