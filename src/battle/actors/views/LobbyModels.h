#pragma once

#include <memory>
#include <string>

#include "engine/base/Ref.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class ObjectTemplate;
class RawImage;
class SceneObject;
class Transform;

/// An actor's model in the lobby, together with its assets. Call `Destroy` to remove it.
class SimpleEntity {
public:
    Ref<SceneObject> root;
    /// The body below `root`.
    Ref<SceneObject> gameObject;
    const PbProtocol::ActorInfosData* actorInfo = nullptr;
    int32_t actorId = 0;
    std::shared_ptr<const ObjectTemplate> rootAsset, modelAsset;

    void Destroy();
};

// Functions for actors that scripts show in windows.

/// Creates an actor's model. Logs an error and returns null if the actor or its models don't exist.
std::shared_ptr<SimpleEntity> CreateUIModel(int32_t actorId, SceneObject* root);
/// Moves the model of an actor in the battle to the parent `root`, together with its weapon. Returns null if the actor
/// doesn't exist. Otherwise, returns an empty `SimpleEntity`, because the model still belongs to the actor.
std::shared_ptr<SimpleEntity> GetModel(int32_t playerIndex, SceneObject* root);

/// Sets an animator parameter of an actor in the battle. `type` is 1 for a trigger, 2 for a float.
void SetModelAnimatorParameter(int32_t type, int32_t playerIndex, const std::string& ParamName, float value);
/// Sets a parameter of the object's animator. `type` is 1 for a trigger, 2 for an integer, 3 for a float, 4 for a bool.
void SetModelAnimatorParameter_Lobby(int32_t type, SceneObject* object, const std::string& AcName, int32_t value);

/// Creates a camera 10 m in front of `pos` that renders the layer "Scene_Item" to the image.
void CreateCameraRender(RawImage* img, Transform* parent, const Vector3& pos);

}  // namespace Quillory
