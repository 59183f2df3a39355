#pragma once

#include "assets/pools/Loan.h"
#include "core/events/Subscriptions.h"
#include "ecs/world/GameComponents.h"
#include "engine/math/Vector.h"
#include "protocol/messages/Forward.h"

namespace Quillory {

class MyJoystick;

/// On the entity that the player's input moves; it makes that entity the local player, and brings the stick's window.
class InputComponent final : public IComponent {
public:
    static constexpr const char* _prefabTPCRelativePath =
        "Prefab/UI2/Window/ThirdPersonController/ThirdPersonController";

    /// The direction of the stick: of length 1, or zero.
    Vector2 tmpDir;
    /// The direction of a forced move, once it is taken.
    Vector3 cacheDir;
    /// Whether steering follows the stick in parkour, or else is all or nothing.
    bool isContinuous = true;
    /// Whether the controls are handed to another entity.
    bool isSubController = false;
    /// How the stick is read.
    PbProtocol::EInputDirType MoveType{};

    /// Shows or hides the stick, which goes back to the middle.
    void ShowOrHideController(bool show);
    void ActivateJoystick(bool on);

    void Reactivate(Entity&) override;
    void InternalDestroy() override;

private:
    void InitThirdPersonController();
    void SetThirdPersonController();
    /// Hides the window while the application is paused.
    void RegisterEvent(const Event& event);

    Ref<MyJoystick> leftJoystick;
    LentObject _thirdPersonbj;
    Subscriptions mEvents;
};

}  // namespace Quillory
