#pragma once

#include <cstdint>
#include <string>

namespace Quillory {

class SceneObject;
class Transform;

// The character models of actor rows, out of the pools. What is taken goes back by the same path.

/// The model's path; empty, and an error line, for an id without a row.
std::string GetModelPathFromActorId(int32_t actorId, bool bLookUpInGamePath);
/// The path of the lighter form for battles, where there is one. The first answer for a path stays.
std::string GetModelPathIngame(const std::string& path, bool isWeapon);

/// Takes a model out of its pool and puts it at the origin of the parent; none when the pool has none.
SceneObject* LoadActorModel(const std::string& modelPath, Transform* parent, const std::string& name);
void PlaceActorModel(SceneObject& model, Transform* parent, const std::string& name);
/// Takes the actor's model in the form for battles, named "ModelLODGroup".
SceneObject* LoadActorModel(int32_t actorId, Transform* parent);
SceneObject* AllocatedGmaeObject(const std::string& path);
void DeallocatedGameObject(const std::string& path, SceneObject* object);

/// Takes the actor's full model, with his own clip of triumph.
SceneObject* AllocatedActorModel(int32_t actorId);
void DeallocatedGameObject(int32_t actorId, SceneObject* object);

/// Makes the object's animator play the clip at this path in place of its clip of that name.
void SetActorAnimationClip(SceneObject* object, const std::string& clipPath, const std::string& clipName);

}  // namespace Quillory
