#include "battle/match/loading/LoadBatlleResouce.h"

#include "actions/config/ActionConfigManager.h"
#include "actions/tree/Task.h"
#include "assets/Assets.h"
#include "assets/pools/PoolHandle.h"
#include "battle/match/testing/MatchMessagesTest.h"
#include "protocol/messages/TablesAToF.h"

namespace Quillory {

using namespace PbProtocol;

namespace {

/// A task that requests the resources named in its fields.
class PreloadingTask final : public ActionTask, public IPreloadable {
public:
    std::string path;
    int32_t action = 0, each = 1, buff = 0, summon = -1;

    FIELDS(PreloadingTask, path, action, each, buff, summon)

    void Preload(ActionPreload& load) const override {
        load.Objects(path, each);
        load.Action(action, each);
        load.AddBuff(1, buff);
        if (summon >= 0) load.Summon(summon);
    }
};
REGISTER_NODE(PreloadingTask)

}  // namespace

class LoadBatlleResouceTest : public MatchMessagesTest {
protected:
    static constexpr int32_t kMaxCopiesPerAction = 512;

    LoadBatlleResouceTest() {
        content.Bundle("things.vessand");
        for (const char* name : {"Spark", "Dent", "Shell"})
            content.Add(name, "template", Format(R"({{"name": "{0}"}})", name));
    }

    /// Creates an action for each of these root nodes (JSON). The IDs of the actions start at 1.
    void Begin(const std::vector<std::string>& roots) {
        std::string list;
        for (size_t id = 1; id <= roots.size(); ++id) {
            const std::string name = Format("Action{0}", id);
            content.Add(
                name, "template",
                R"({"name": ")" + name + R"(", "Blackboard": {}, "TreeOwner": {"graph": {)" + roots[id - 1] + "}}}");
            list += Format(R"({0}{{"actionEditorData": {{"actionId": {1}, "maxCountLow": 1}}, "actionPath": "{2}"}})",
                           id > 1 ? "," : "", id, name);
        }
        content.Add("Data/Action_Config", "data", R"({"actionDataCfgList": [)" + list + "]}");
        content.Add("Data/WeaponRecoilCurves_Config", "data", "{}");
        StartManagers();
        Steps().SetActorLoadMax(kMaxCopiesPerAction);
    }
    static std::string TreeWithNeeds(const std::string& fields) {
        return R"("root": {"class": "PreloadingTask", )" + fields + "}";
    }
    static LoadBatlleResouce& Steps() { return LoadBatlleResouce::Instance(); }

    static int CountCreated(const std::string& name) {
        int count = 0;
        for (const SceneObject* root : SceneObject::Roots()) count += CountIn(root->GetTransform(), name);
        return count;
    }

private:
    static int CountIn(const Transform& node, const std::string& name) {
        int count = node.Object().Name() == name || node.Object().Name() == name + "(Clone)";
        for (const Transform* child : node.Children()) count += CountIn(*child, name);
        return count;
    }
};

TEST_F(LoadBatlleResouceTest, PreloadsNeedsOfStartedActions) {
    Begin({TreeWithNeeds(R"("path": "Spark", "each": 3, "action": 2)"), TreeWithNeeds(R"("buff": 99)")});
    // Each copy of action 1 needs three sparks, and three copies of action 2.
    Steps().ParseAction(/*actionId=*/1, /*loadCount=*/2);
    EXPECT_EQ(CountCreated("Action1"), 2);
    EXPECT_EQ(CountCreated("Spark"), 6);
    EXPECT_EQ(CountCreated("Action2"), 6);
    // According to `Begin`, each action may only run once at the same time.
    EXPECT_TRUE(ActionConfigManager::sharedInstance().GetActionDataConfig(1))
        << "preloaded copies should not count as running";
}

TEST_F(LoadBatlleResouceTest, CopiesOfActionAreLimited) {
    Begin({TreeWithNeeds(R"("buff": 99)")});
    Steps().ParseAction(1, /*loadCount=*/6);
    Steps().ParseAction(1, /*loadCount=*/-5);
    Steps().ParseAction(1, /*loadCount=*/INT32_MAX);
    EXPECT_EQ(CountCreated("Action1"), kMaxCopiesPerAction - 6) << "the first 6 copies count towards the limit";
}

TEST_F(LoadBatlleResouceTest, ActionsThatStartEachOtherArePreloadedOnce) {
    Begin({TreeWithNeeds(R"("action": 2)"), TreeWithNeeds(R"("action": 1)")});
    Steps().ParseAction(1, 1);
    EXPECT_EQ(CountCreated("Action2"), 1);
}

TEST_F(LoadBatlleResouceTest, ActionWithoutRootNodeIsReported) {
    Begin({""});
    Steps().ParseAction(1, 1);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"ActionObj behaviour Error!  actionId: 1 Name: "});
}

TEST_F(LoadBatlleResouceTest, PreloadsEffectsAndActionOfBullet) {
    constexpr int32_t kBullet = 1, kUnknownBullet = 2;
    AddTable(BulletInfos{.infos = {{.tblId = kBullet,
                                    .hit_effect = "Spark",
                                    .hit_effect_max_count = 3,
                                    .hit_decal = "Dent",
                                    .hit_action_id = 1}}});
    Begin({TreeWithNeeds(R"("each": 1)")});
    Steps()._preloadBulletResource(kBullet, /*loadCount=*/10);
    EXPECT_EQ(CountCreated("Spark"), 30) << "`hit_effect_max_count` for each of the 10 bullets";
    EXPECT_EQ(CountCreated("Dent"), 1);
    EXPECT_EQ(CountCreated("Action1"), 10);
    Steps()._preloadBulletResource(kUnknownBullet, 10);
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(LoadBatlleResouceTest, PreloadsActionsOfBuffs) {
    BuffInfosData buff{.tblId = 101};
    buff.buffAction.Make().values = {1};
    AddTable(BuffInfos{.infos = {buff}});
    Begin({TreeWithNeeds(R"("each": 1)")});
    // A list of buffs: an invalid one, none (0), and the buff from the table.
    Steps().LoadSkillBuffResources({.pre_load_count = 4}, {"x|0|101"});
    EXPECT_EQ(CountCreated("Action1"), 4);
    EXPECT_EQ(TakeErrors().size(), 1u) << "should report the buff \"x\"";
}

TEST_F(LoadBatlleResouceTest, CopiesOfCasterDoNotOutliveBattle) {
    // The skill starts action 1. This is the tree that `Begin` receives below, which summons a copy of the caster (0).
    constexpr int32_t kSkill = 5;
    AddTable(SkillInfos{.infos = {{.tblId = kSkill, .skill_actionid = 1}}});
    AddTable(ActorInfos{.infos = {{.tblId = 1, .renderModel_path = "Shell", .actor_model_path = "Dent"},
                                  {.tblId = 2, .renderModel_path = "Spark", .actor_model_path = "Dent"}}});
    Begin({TreeWithNeeds(R"("summon": 0)")});
    // In both battles, the caster is actor 6, but with another model. The pool for its copies has the name "6".
    for (const auto& [item, model] : {std::pair(1, "Shell"), {2, "Spark"}}) {
        ActorInfo actor{.index = 6};
        actor.actorBaseData.Make() = {.actorItemId = item, .actorType = EActorType_Role};
        actor.equipData.Make().skillId = kSkill;
        battle->OnEnterFight({.sceneTblId = 1, .actorInfoList = {actor}});
        battle->StartCoroutine(Steps().LoadSkillResources());
        RunFrames(2);
        EXPECT_EQ(Info()._actorList[0].count, 1) << "should be the number of copies to create";
        EXPECT_TRUE(PooledObject("6")->Name().starts_with(model));
        battle->DestoryAll();
    }
}

TEST_F(LoadBatlleResouceTest, LoadsResourcesForScripts) {
    Begin({});
    LoadBatlleResouce::ResPathsRepeatCheck({"Spark", "Dent", "Spark"});
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"ResPathsRepeatCheck Error.  [Spark] is Repeat."});
    battle->StartCoroutine(Steps().LoadResourcesToLua({"Spark"}));
    RunFrames(5);
    EXPECT_TRUE(Assets::Find("Spark"));
}

}  // namespace Quillory
