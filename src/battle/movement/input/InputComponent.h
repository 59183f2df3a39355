#pragma once

#include "assets/pools/PoolHandle.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class MyJoystick;

/// Makes its entity the local player, and creates the on-screen joystick.
class InputComponent final : public IComponent {
public:
    static constexpr const char* _prefabTPCRelativePath =
        "Prefab/UI2/Window/ThirdPersonController/ThirdPersonController";

    /// The stick's direction, with a length of 1 or 0.
    Vector2 tmpDir;
    /// Direction of a forced movement; zero until the movement starts.
    Vector3 cacheDir;
    /// In parkour: whether the stick steers gradually rather than fully left or right.
    bool isContinuous = true;
    /// Whether the player currently controls another entity, such as a drone.
    bool isSubController = false;
    /// Determines how the joystick input is interpreted.
    PbProtocol::EInputDirType MoveType{};

    /// Shows or hides the stick, and resets its direction.
    void ShowOrHideController(bool show);
    void ActivateJoystick(bool on);
    /// Lets a finger that is already on the stick move this entity, without being lifted first.
    void TakeOverFinger();

    void Reactivate(Entity&) override;
    void InternalDestroy() override;

private:
    /// Creates the joystick, whose template is called "ThirdPersonController".
    void InitThirdPersonController();
    /// Connects the joystick to this component.
    void SetThirdPersonController();
    /// Called when the application is paused or resumed. Hides the joystick during the pause.
    void RegisterEvent(const Event& event);

    Ref<MyJoystick> leftJoystick;
    PooledObject _thirdPersonbj;
    Subscriptions mEvents;
};

}  // namespace Quillory
