#include "actions/nodes/testing/NodeTest.h"
#include "battle/actors/model/RenderTransformComponent.h"
#include "battle/actors/state/ActorDataComponent.h"
#include "battle/actors/state/StateComponent.h"
#include "battle/combat/pickups/PickUpItemComponent.h"
#include "battle/combat/skills/SkillComponent.h"
#include "battle/movement/TransformComponent.h"
#include "core/events/RaiseEvent.h"
#include "render/vectorgraph/VectorGraphDrawer.h"

namespace Quillory {

using namespace PbProtocol;

/// The player can reach two items, 11 and 12. Item 12 is nearer. Picking up an item takes 2 s.
class PickUpTest : public NodeTest {
protected:
    void SetUp() override {
        for (const int32_t id : {231, 232}) DefineAs(id, R"({"class": "TriggerNode", "attribute": {"dataMask": 1}})");
        AddTable(PickUpItemInfos{.infos = {{.tblId = 3, .pick_time = 2, .pick_gfx = "Glow"}}});
        content.Bundle("glow.vessand").Add("Glow", "template", R"({"name": "Glow"})");
        Begin();
        mSent = &Listen<C2BattleActionReq>(MSGID_C2BATTLE_ACTION_REQ);
        player = &AddActor(1);
        picker = player->AddComponent<PickUpItemComponent>();
        for (const int32_t index : {11, 12}) {
            GameEntity& item = AddActor(index, ActorKind::Remote, {13.0f - static_cast<float>(index), 0, 0});
            item.actorDataComponent()->actorTblId = 3;
            item.AddComponent<RenderTransformComponent>()->root = item.transformComponent()->GetRoot();
            picker->OnPickUpItem(index);
        }
    }

    /// Runs two steps and returns what was sent to the server: "+12" for the start of a pick-up, "-12" for its end.
    std::string SentRequests() {
        Step(2);
        std::string sent;
        for (const auto& request : std::exchange(*mSent, {})) {
            sent += (request.actionTblId == 231 ? "+" : "-") + std::to_string(request.actionData->target[0].index);
        }
        return sent;
    }
    bool Locked() const { return player->skillComponent()->IsSkillLock(ESkillSlotType_Weapon); }
    bool HasPickUpEffect(int32_t item) const {
        return battle->world().FindEntity(item)->transformComponent()->GetRoot()->ChildCount() > 0;
    }
    void ReceiveResponse(bool result) {
        Receive(MSGID_BATTLE2C_PICKUPITEM_NOTIFY,
                Battle2CPickItemRes{.result = result, .pickupActorIndex = 12, .playerIndex = 1});
    }

    GameEntity* player = nullptr;
    PickUpItemComponent* picker = nullptr;

private:
    std::vector<C2BattleActionReq>* mSent = nullptr;
};

TEST_F(PickUpTest, PicksUpNearestItemUntilPlayerWalksAway) {
    EXPECT_EQ(SentRequests(), "+12");
    EXPECT_TRUE(Locked() && HasPickUpEffect(12));
    Step(14);
    const auto& arc = *SceneObject::Find("TmpWeaponSliderDrawer")->GetComponent<VectorGraphDrawer>();
    EXPECT_NEAR(arc.selfEular, 180, 1);
    EXPECT_EQ(arc.targetTransform->Position().x, 1);

    picker->OnCanclePickUpItem(12);
    EXPECT_EQ(SentRequests(), "-12+11");
    EXPECT_TRUE(Locked() && HasPickUpEffect(11) && !HasPickUpEffect(12));
    battle->world().FindEntity(11)->Destroy();
    EXPECT_EQ(SentRequests() + SentRequests(), "-11");
    EXPECT_EQ(arc.selfEular, 0);
    ReceiveResponse(true);
    EXPECT_FALSE(Locked()) << "a late response must not lock the skill";
}

TEST_F(PickUpTest, RejectionRestartsPickUpAndDeathEndsIt) {
    SentRequests();
    ReceiveResponse(false);
    EXPECT_FALSE(Locked());
    EXPECT_EQ(SentRequests(), "+12");
    ReceiveResponse(true);
    EXPECT_EQ(SentRequests(), "");
    RaiseEvent(Quillory_ECS_UI_Reconnect);
    EXPECT_EQ(SentRequests(), "+12") << "sent again, because the server may not know of it";
    RaiseEvent(Quillory_ECS_UI_Reconnect);
    player->stateComponent()->AddState(State::Dead);
    EXPECT_EQ(SentRequests() + SentRequests(), "+12-12");
    EXPECT_FALSE(Locked() || HasPickUpEffect(12));
}

}  // namespace Quillory
