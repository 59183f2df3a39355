#include "battle/BattleWorld.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/widgets/Button.h"
#include "ui/hud/guide/GuideController.h"

namespace Quillory {

/// Requests a tutorial step, either when this component starts or when something enters its trigger.
class IngameGuideSwitch final : public Component, public TriggerListener {
public:
    FIELDS(IngameGuideSwitch, guideID, triggerCount, IsCollider, IsStartTrigger)

private:
    void Start() override {
        if (IsStartTrigger && !IsCollider) Request();
    }

    void OnTriggerEnter(Collider&) override {
        if (triggerCount > 0 && IsCollider && !IsStartTrigger) Request();
    }

    void Request() {
        --triggerCount;
        RequestGuideStep(guideID);
    }

    int32_t guideID = 0, triggerCount = 1;
    bool IsCollider = true, IsStartTrigger = false;
};
REGISTER_COMPONENT(IngameGuideSwitch)

/// Requests a tutorial step when a button is clicked for the first time.
class IngameGuideButtonSwitch final : public Component {
public:
    FIELDS(IngameGuideButtonSwitch, guideID, button)

private:
    void Start() override { mWidgets.OnClick(button, Bind<&IngameGuideButtonSwitch::OnClickTrigger>(this)); }

    void OnClickTrigger() {
        mWidgets.Clear();
        RequestGuideStep(guideID);
    }

    int32_t guideID = 0;
    Ref<Button> button;
    WidgetListeners mWidgets;
};
REGISTER_COMPONENT(IngameGuideButtonSwitch)

/// Restricts the player's movement and turning from the moment this component is enabled.
class IngameGuideGameCtrl final : public Component {
public:
    FIELDS(IngameGuideGameCtrl, disableFallback, openForwardComponentCtrl, forwardComponentEnable, openMoveTypeCtrl,
           moveType)

private:
    void OnEnable() override {
        const GameEntity* player = LocalPlayer();
        if (player && openMoveTypeCtrl && player->inputComponent()) lastMoveType = player->inputComponent()->MoveType;
        Apply(static_cast<PbProtocol::EInputDirType>(moveType), forwardComponentEnable);
    }

    void OnDisable() override {
        if (disableFallback) Apply(lastMoveType, !forwardComponentEnable);
    }

    void Apply(PbProtocol::EInputDirType move, bool turns) const {
        const GameEntity* player = LocalPlayer();
        if (!player) return;
        if (openMoveTypeCtrl && player->inputComponent()) player->inputComponent()->MoveType = move;
        if (openForwardComponentCtrl && player->forwardComponent()) player->forwardComponent()->enable = turns;
    }

    /// Whether the player can move and turn normally again when this component is disabled.
    bool disableFallback = false;
    bool openForwardComponentCtrl = false, forwardComponentEnable = false;
    bool openMoveTypeCtrl = false;
    /// A `PbProtocol::EInputDirType`. If 2, the player always walks forward.
    int32_t moveType = 2;
    PbProtocol::EInputDirType lastMoveType{};
};
REGISTER_COMPONENT(IngameGuideGameCtrl)

/// Disables the joystick when this component starts.
class IngameGuideHideJoystick final : public Component {
    void Start() override {
        const GameEntity* player = LocalPlayer();
        if (player && player->inputComponent()) player->inputComponent()->ActivateJoystick(false);
    }
};
REGISTER_COMPONENT(IngameGuideHideJoystick)

/// Ends the tutorial when this component starts.
class IngameGuideBackLobby final : public Component {
    void Start() override { LeaveGuide(false); }
};
REGISTER_COMPONENT(IngameGuideBackLobby)

}  // namespace Quillory
