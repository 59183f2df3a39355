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

/// An actor's model in the lobby: its two objects, and their assets. They stay until `Destroy`.
class SimpleEntity {
public:
    Ref<SceneObject> root;
    /// The character model below the root.
    Ref<SceneObject> gameObject;
    const PbProtocol::ActorInfosData* actorInfo = nullptr;
    int32_t actorId = 0;
    std::shared_ptr<const ObjectTemplate> rootAsset, modelAsset;

    void Destroy();
};

// Actors in the windows of the scripts.

/// Makes the model of an actor; none, and an error line, for one without a row or without his models.
std::shared_ptr<SimpleEntity> CreateUIModel(int32_t actorId, SceneObject* root);
/// Moves the model of an actor of the battle below `root`, whole and with his weapon; it stays his. The holder is
/// empty; none for an unknown actor.
std::shared_ptr<SimpleEntity> GetModel(int32_t playerIndex, SceneObject* root);

/// Sets a parameter of an actor of the battle: type 1 is a trigger, 2 a float.
void SetModelAnimatorParameter(int32_t type, int32_t playerIndex, const std::string& ParamName, float value);
/// Sets a parameter of the object's animator: type 1 is a trigger, 2 an integer, 3 a float, 4 a flag.
void SetModelAnimatorParameter_Lobby(int32_t type, SceneObject* object, const std::string& AcName, int32_t value);

/// Makes a camera 10 m in front of the place, which draws the layer "Scene_Item" into the image.
void CreateCameraRender(RawImage* img, Transform* parent, const Vector3& pos);

}  // namespace Quillory
