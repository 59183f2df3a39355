#include "actions/nodes/base/ActionNode.h"
#include "battle/HUDUIChangableBtn.h"
#include "battle/events/HudEvents.h"
#include "core/events/RaiseEvent.h"

namespace Quillory {

namespace {

using namespace PbProtocol;

struct BtnChangeNodeAttribute : ActionNodeAttribute {
    HUDUIChangableBtn m_BtnType = HUDUIChangableBtn::Jump;
    bool m_Active = false;
    /// Whether to undo the change when the node ends: a shown button is hidden again, and a hidden one shown.
    bool restore = true;
    /// Cooldown of the button `Jet` in seconds.
    int32_t cdTime = 0;
    /// Text key for the label of the button `ExtraBtn`.
    std::string extraBtnName;
    /// Whether to undo the change after an interruption, even if `restore` is false.
    bool bBreakRevert = true;
    FIELDS(BtnChangeNodeAttribute, m_BtnType, m_Active, restore, cdTime, extraBtnName, bBreakRevert)
};

/// Shows or hides one of the local player's buttons.
class BtnChangeNode final : public ActionNode<EActionNodeType_BtnChangeNode, BtnChangeNodeAttribute, kLocalPlayerNode> {
    std::string Info() const override { return "操控按钮显隐节点"; }

    void OnStart(GameEntity& actor) override {
        if (actor.isLocalPlayer()) RaiseChange(attribute().m_Active, attribute().cdTime, attribute().extraBtnName);
        else Succeed();
    }

    void OnEnd(GameEntity& actor) override {
        if (actor.isLocalPlayer() && (attribute().restore || (WasInterrupted() && attribute().bBreakRevert)))
            RaiseChange(!attribute().m_Active, 0, {});
    }

    void RaiseChange(bool shown, int32_t coolDown, const std::string& label) const {
        RaiseEvent(UIChangeByActionEvent{
            .button = attribute().m_BtnType, .isShown = shown, .coolDown = coolDown, .label = label});
    }
};

struct SendUIMessageNodeAttribute : ActionNodeAttribute {
    /// The event to raise, an `EventDefine`.
    int32_t eventName = 0;
    std::string sParam;
    bool bParam = false;
    int32_t iParam = 0, iParam2 = 0;
    /// Whether to raise the event `eventName_Revert` when the node ends.
    bool IsAutoRevert = false;
    int32_t eventName_Revert = 0;
    std::string sParam_Revert;
    bool bParam_Revert = false;
    int32_t iParam_Revert = 0, iParam2_Revert = 0;
    /// Whether to raise the event only in the local player's actions.
    bool isLocalDispatch = true;
    /// Whether to send the actor with the event, as `eParam`.
    bool isSendEntity = false;
    /// Whether to send the index of the entity that caused the action, as `iParam6`. If there is no such entity, the
    /// actor's index is sent.
    bool isSendSrcIndex = false;
    FIELDS(SendUIMessageNodeAttribute, eventName, sParam, bParam, iParam, iParam2, IsAutoRevert, eventName_Revert,
           sParam_Revert, bParam_Revert, iParam_Revert, iParam2_Revert, isLocalDispatch, isSendEntity, isSendSrcIndex)
};

/// Raises any event on the game's event bus.
class SendUIMessageNode final : public ActionNode<EActionNodeType_SendUIMessage, SendUIMessageNodeAttribute> {
    void OnStart(GameEntity& actor) override {
        const auto& record = attribute();
        if (record.isLocalDispatch && !actor.isLocalPlayer()) return Skip();
        Raise(actor, record.eventName, record.sParam, record.bParam, record.iParam, record.iParam2);
    }

    void OnEnd(GameEntity& actor) override {
        const auto& record = attribute();
        if (!record.IsAutoRevert) return;
        Raise(actor, record.eventName_Revert, record.sParam_Revert, record.bParam_Revert, record.iParam_Revert,
              record.iParam2_Revert);
    }

    /// Raises the event with the given parameters, and adds those that the node's settings select.
    void Raise(GameEntity& actor, int32_t event, const std::string& text, bool flag, int32_t first,
               int32_t second) const {
        const int32_t source = actionContext ? actionContext->srcIndex : 0;
        RaiseEvent(event, [&](EvtParam& param) {
            param.sParam = text;
            param.bParam = flag;
            param.iParam = first;
            param.iParam2 = second;
            if (attribute().isSendEntity) param.eParam = &actor;
            if (attribute().isSendSrcIndex) param.iParam6 = source != 0 ? source : ActorIndex(actor);
        });
    }
};

struct ChangeHeadTopTipsNodeAttribute : ActionNodeAttribute {
    std::string imagePath;
    bool bShow = false;
    /// Whether to undo the change when the node ends: a shown icon is hidden again, and a hidden one shown.
    bool bRevert = false;
    FIELDS(ChangeHeadTopTipsNodeAttribute, imagePath, bShow, bRevert)
};

/// Shows or hides an icon above the local player's head.
class ChangeHeadTopTipsNode final
    : public ActionNode<EActionNodeType_ChangeHeadTopTipsNode, ChangeHeadTopTipsNodeAttribute> {
    void OnStart(GameEntity& actor) override { RaiseChange(actor, attribute().bShow); }

    void OnEnd(GameEntity& actor) override {
        if (attribute().bRevert) RaiseChange(actor, !attribute().bShow);
    }

    void RaiseChange(const GameEntity& actor, bool shown) const {
        if (actor.isLocalPlayer())
            RaiseEvent(ChangeHeadTopTipsEvent{.imagePath = attribute().imagePath, .isShown = shown});
    }
};

}  // namespace

REGISTER_NODE(BtnChangeNode)
REGISTER_NODE(SendUIMessageNode)
REGISTER_NODE(ChangeHeadTopTipsNode)

}  // namespace Quillory
