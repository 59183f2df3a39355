#include "assets/AssetBundleManifest.h"
#include "assets/Bundles.h"
#include "battle/BattleWorld.h"
#include "battle/GameCoreUtil.h"
#include "battle/GameValues.h"
#include "battle/UtilState.h"
#include "battle/match/InitBattleComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/loading/BattleStart.h"
#include "battle/weapons/timeline/TimelineManager.h"
#include "core/events/RaiseEvent.h"
#include "core/util/SceneObjects.h"
#include "engine/physics/Layers.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/scene/Scenes.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/SampleBattleTest.h"
#include "ui/framework/windows/UIManager.h"

namespace Quillory {

using namespace PbProtocol;
using ::testing::ElementsAre;
using ::testing::IsEmpty;

class BattleRoadTest : public SampleBattleTest {
protected:
    /// All objects, and the users of all bundles, when the lobby has come to rest.
    std::multiset<std::string> Holdings() {
        Play(3);
        std::multiset<std::string> all;
        for (const SceneObject* root : SceneObject::Roots()) List(root->GetTransform(), all);
        for (const BundleInfo& info : Bundles::manifest()->All()) {
            if (const auto bundle = Bundles::Find(info.name))
                all.insert(Format("{0} x {1}", info.name, bundle->references));
        }
        return all;
    }
    std::vector<std::string> AddedSince(const std::multiset<std::string>& before) {
        std::vector<std::string> added;
        std::ranges::set_difference(Holdings(), before, std::back_inserter(added));
        return added;
    }

    void ExpectLobby() {
        EXPECT_EQ(Stage(), "MainStage");
        EXPECT_EQ(Scenes::Loaded().size(), 1u);
        EXPECT_FALSE(Battle().isRuning() || Util::Shared().isSceneInitOver || Physics::AutoSimulation());
        EXPECT_FALSE(GameCoreUtil::FindEntity(1) || GameCoreUtil::GetSceneInfo()->running);
        EXPECT_TRUE(Manager::Get<UIManager>()->UICamera()->Sees(Layers::NameToLayer("Weapon")));
    }

    void Note(std::initializer_list<int32_t> events) {
        for (const int32_t id : events)
            Manager::Get<EventManager>()->AddListen(
                id, {this, [this](const Event& event) { noted.push_back(event.evtName); }});
    }
    static bool InOpening() { return TimelineManager::Instance()->m_kTimelineState == ETP_Playing; }
    TestServing::Player& Player() { return Room().players[0]; }

    std::vector<int32_t> noted;

private:
    static void List(const Transform& node, std::multiset<std::string>& all) {
        all.insert(Util::GetFullPath(&node.Object()));
        for (const Transform* child : node.Children()) List(*child, all);
    }
};

TEST_F(BattleRoadTest, ASecondLoadTakesThePlaceOfTheFirst) {
    AskForBattle();
    ASSERT_TRUE(PlayUntil([] { return Battle().isRuning(); }));
    Eval("calls = 0 Util.EnterBattle('Nowhere', nil, function() calls = calls + 100 end)");
    Play(1);
    EXPECT_FALSE(TakeErrors().empty());
    Eval("Util.EnterBattle('Arena', {}, function() calls = calls + 1 end)");
    EXPECT_TRUE(BattleStart::PreloadingResource());
    Play(2);
    EXPECT_EQ(Eval("return calls"), "1");
    EXPECT_FALSE(BattleStart::PreloadingResource());
    EXPECT_FALSE(Player().entered) << "the first one's function would have asked for the actors";
}

TEST_F(BattleRoadTest, RefusesARoomThatItCannotRead) {
    StartGame();
    for (const char* body : {"'\\8'", "pb.encode('Battle2CRoomInfoNotify', {sceneTblId = 987})"}) {
        Eval(Format("Util.StartBattle({0})", body));
        RunFrames(2);
        EXPECT_FALSE(TakeErrors().empty());
        EXPECT_EQ(Stage(), "MainStage");
    }
}

TEST_F(BattleRoadTest, AMissingSceneFreesTheWayForTheNext) {
    StartGame();
    Eval(
        "Util.LoadLevel('Nowhere', 1, function() first = 'wrong' end) Util.LoadLevel('Yard', 1, function() first = "
        "'early' end)");
    Play(1);
    EXPECT_THAT(TakeErrors(), ::testing::Contains("LoadLevel Twice!! The First doesn't Load Finished. name: Yard"));
    Eval("Util.LoadLevel('Yard', 1, function(roots) first = first or roots[1].name error('mine', 0) end)");
    Play(1);
    EXPECT_EQ(Eval("return first"), "MeshRender");
    EXPECT_THAT(TakeErrors(), ElementsAre(::testing::StartsWith("LoadLevelCallback error: mine")));
    EXPECT_EQ(Scenes::Active().Name(), "Yard");
}

}  // namespace Quillory
