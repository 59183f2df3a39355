#include "battle/BattleWorld.h"
#include "battle/movement/facing/ForwardComponent.h"
#include "battle/movement/input/InputComponent.h"
#include "engine/physics/Contacts.h"
#include "engine/scene/ComponentClass.h"
#include "engine/ui/widgets/Button.h"
#include "ui/hud/guide/GuideController.h"

namespace Quillory {

/// Asks for a step of the tutorial when anything enters its trigger, or in its first frame.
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

/// The same at the first click on a button.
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

/// Limits how the player moves and turns, from when it is enabled.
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

    /// Being disabled lifts the limits.
    bool disableFallback = false;
    bool openForwardComponentCtrl = false, forwardComponentEnable = false;
    bool openMoveTypeCtrl = false;
    /// An `EInputDirType`; 2 walks ahead by itself.
    int32_t moveType = 2;
    PbProtocol::EInputDirType lastMoveType{};
};
REGISTER_COMPONENT(IngameGuideGameCtrl)

/// Takes the stick away in its first frame.
class IngameGuideHideJoystick final : public Component {
    void Start() override {
        const GameEntity* player = LocalPlayer();
        if (player && player->inputComponent()) player->inputComponent()->ActivateJoystick(false);
    }
};
REGISTER_COMPONENT(IngameGuideHideJoystick)

/// Ends the tutorial in its first frame.
class IngameGuideBackLobby final : public Component {
    void Start() override { LeaveGuide(false); }
};
REGISTER_COMPONENT(IngameGuideBackLobby)

}  // namespace Quillory
