#include "core/CoreServices.h"
#include "core/events/RaiseEvent.h"
#include "core/lua/ScriptTest.h"
#include "core/tasks/CoroutineManager.h"
#include "engine/animation/Animation.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/particles/ParticleSystemRenderer.h"
#include "engine/render/Camera.h"
#include "engine/render/materials/RenderTexture.h"
#include "protocol/codec/Codec.h"
#include "protocol/messages/TablesAToF.h"
#include "protocol/messages/TablesGToP.h"
#include "protocol/profile/ProfileManager.h"
#include "render/effects/PlayHelpers.h"

namespace Quillory {

class BattleQueriesTest : public ScriptTest {
protected:
    /// Starts the scripts, and creates an object from the JSON text of an object template.
    SceneObject& StartWith(std::string_view json) {
        InitManagers<CoroutineManager, LuaManager>();
        Start();
        return ObjectTemplate::Parse(json, "test")->Instantiate();
    }
    /// Starts with a door that has the clip "Open", which moves it from x = 0 to x = 4 within a second. In scripts,
    /// `clips` is its `Animation`.
    SceneObject& StartWithDoor() {
        SceneObject& door = StartWith(R"({"Animation": {"playAutomatically": false, "clips": [
            {"name": "Open", "tracks": {".": {"position": [[0, [0, 0, 0]], [1, [4, 0, 0]]]}}}]}})");
        SetGlobal("clips", door.GetComponent<Animation>());
        return door;
    }
};

TEST_F(BattleQueriesTest, EachListenerMayKeepItsEventData) {
    // `Hear` notes the event's data or, without data, its ID.
    InitManagers<EventManager, LuaManager>();
    Start("heard = {} function Hear(id, data) heard[#heard + 1] = data or id end");

    // Two listeners receive an event with data: the numbers are its `iParam`, `iParam2` and `iParam3`.
    Eval("a, b = Util.AddEvent(11, Hear), Util.AddEvent(11, Hear) Util.TriggerEvent(11, 4, 5, 6)");
    // Only `b` is removed, because `a` doesn't listen to event 12. The next event has no data.
    Eval("Util.RemoveEvent(12, a) Util.RemoveEvent(11, b) Util.RemoveEvent(11, b) Util.TriggerEvent(11)");
    // A new listener removes itself when it is first called, so it only receives the first of two events.
    Eval("once = Util.AddEvent(11, function() Util.RemoveEvent(11, once) heard[#heard + 1] = 'once' end)");
    for (const char* text : {"x", "y"}) RaiseEvent(11, [&](EvtParam& param) { param.sParam = text; });

    // The later events haven't changed the data of the earlier ones.
    ExpectValues({{"#heard", "6"},
                  {"heard[1].iParam", "4"},
                  {"heard[2].iParam3", "6"},
                  {"heard[3]", "11"},
                  {"heard[4].sParam", "x"},
                  {"heard[5]", "once"},
                  {"heard[6].sParam", "y"}});

    EXPECT_EQ(Eval("return Util.GetEventParam().iParam"), "0") << "scripts can also create empty data";
}

TEST_F(BattleQueriesTest, FailingListenerDoesNotInterruptEvent) {
    InitManagers<EventManager, LuaManager>();
    Start("Util.AddEvent(11, function() error('oops') end) Util.AddEvent(11, function() heard = true end)");
    EXPECT_NO_THROW(RaiseEvent(11));
    ExpectValues({{"heard", "true"}});
    EXPECT_THAT(TakeErrors(), ::testing::ElementsAre(::testing::HasSubstr("oops")));
}

// The animation plays if an amount has grown since the last call. There are 9 amounts.
TEST_F(BattleQueriesTest, AnimationPlaysIfAmountHasGrown) {
    const struct {
        int index, amount;
        const char* plays;
    } calls[] = {{0, 100, "false"}, {0, 120, "true"}, {0, 120, "false"}, {0, 90, "false"},
                 {0, 95, "true"},   {9, 1, "false"},  {-1, 1, "false"}};
    for (const auto& [index, amount, plays] : calls)
        EXPECT_EQ(Eval(Format("return Util.isNeedPlayAnimation({0}, {1})", index, amount)), plays) << amount;

    // Scripts can also access the stored amounts. Their indices start at 1.
    EXPECT_EQ(Eval("Util.MoneyNum[2] = 5 return Util.isNeedPlayAnimation(1, 6)"), "true");
    EXPECT_EQ(Eval("Util.MoneyNum = {} return Util.isNeedPlayAnimation(1, 7)"), "false");
}

// `SetKillValue(1)` counts a kill, any other number resets the count.
TEST_F(BattleQueriesTest, CountsKills) {
    EXPECT_EQ(Eval("Util.SetKillValue(1) Util.SetKillValue(1) return Util.GetKillValue()"), "2");
    EXPECT_EQ(Eval("Util.SetKillValue(2) return Util.GetKillValue()"), "0");
}

TEST_F(BattleQueriesTest, RemembersSkinsThatPlayerHasSeen) {
    // The player has seen skin 7 ('1'), but not skin 8, which has type 3.
    Eval("Util.isSkinIDShowDic['7'] = '1'");
    ExpectValues({{"Util.IsShowNewTips(7, 1)", "true"},
                  {"Util.IsShowNewTips(8, 3)", "false"},
                  {"Util.skinIDAndTypeDic['8']", "3"}});
}

TEST_F(BattleQueriesTest, TextsAreNilUntilTheyAreSet) {
    ExpectValues({{"Util.showNewDataString", "nil"}, {"Util.port", "nil"}});
    Eval("Util.GetShowNewData() Util.port = '80'");
    ExpectValues({{"Util.showNewDataString == ''", "true"}, {"Util.port", "80"}});
}

TEST_F(BattleQueriesTest, FillsInSkillDescription) {
    PbProtocol::PassiveSkillInfosData skill{.tblId = 1, .skillDesc = "{0} and {1}", .skillMaxLevel = 4};
    skill.addBuffList.Make().values = {2};
    PbProtocol::BuffInfosData buff{.tblId = 2};
    // Values for the levels 1 to 3. There are too many for level 3, and none for level 4.
    buff.buff_params.Make().strlist = {"1|2", "\"a|b\"|c", "1|2|3|4|5|6"};
    files["Profile/PassiveSkillInfos"] = Encode(PbProtocol::PassiveSkillInfos{.infos = {skill}});
    files["Profile/BuffInfos"] = Encode(PbProtocol::BuffInfos{.infos = {buff}});
    InitManagers<ProfileManager, LuaManager>();
    TakeErrors();  // Ignore errors about missing tables.
    Start();
    // Levels outside the range 1 to 4 count as the nearest one. If the values don't fit, the text stays as it is.
    for (const auto& [level, text] :
         {std::pair(-3, "1 and 2"), {2, "a|b and c"}, {3, "{0} and {1}"}, {99, "{0} and {1}"}}) {
        EXPECT_EQ(Eval(Format("return Util.GetSkillDesc(1, {0})", level)), text);
    }
    EXPECT_EQ(Eval("return Util.GetSkillDesc(7, 1) .. Util.GetSkillParams(7, 1)"), "") << "there is no skill 7";
}

TEST_F(BattleQueriesTest, ShowsPositionWithinClip) {
    const Transform& door = StartWithDoor().GetTransform();
    for (const auto& [code, x] : {std::pair("PlayAnimLastFrame(clips, 'Open')", 4.f),
                                  {"PlayAnimByFirstFrame(clips, 'Open')", 0.f},
                                  {"SampleAnimState(clips, 'Open', 0.5)", 2.f},
                                  {"PlayAnimLastFrame(clips, 'None')", 2.f}}) {
        EXPECT_EQ(Eval(std::string("Util.") + code), "");
        EXPECT_NEAR(door.LocalPosition().x, x, 0.01f) << code;
    }
}

TEST_F(BattleQueriesTest, CallsFunctionAfterPlayingClip) {
    const Ref<SceneObject> door = &StartWithDoor();
    // Both calls play the clip and then call a function after about half a second. The second one also destroys the
    // door when the clip has ended.
    Eval("calls = 0 function Counter() return function() calls = calls + 1 end end");
    PlayAnimationLua(door->GetComponent<Animation>(), "Open", lua->InvokeLuaFunction<ScriptFunction>("Counter"), 0.6f,
                     false);
    Eval("Util.PlayAnimation(clips, 'Open', Counter(), 0.5, true)");
    RunFrames(20);
    EXPECT_EQ(Eval("return calls"), "2");
    EXPECT_TRUE(door);
    RunFrames(12);
    EXPECT_FALSE(door);
}

TEST_F(BattleQueriesTest, DrawsParticlesAndCamerasInWindows) {
    const SceneObject& canvas = StartWith(R"({"Canvas": {"sortingOrder": 7}, "children": [
        {"name": "View", "rect": {"size": [100.7, 50.2]}, "RawImage": {}, "Camera": {}, "ParticleSystem": {}, "ParticleSystemRenderer": {}}]})");
    SceneObject& view = canvas.GetTransform().Find("View")->Object();
    SetGlobal("view", &view);
    EXPECT_EQ(Eval("Util.PlayParticle(view, 2) rt = Util.RefRenderTexture(view, view)"), "");
    EXPECT_EQ(view.GetComponent<ParticleSystemRenderer>()->sortingOrder, 7 + 2)
        << "should be 2 layers above the canvas";
    EXPECT_EQ(view.GetComponent<Camera>()->PixelWidth(), 100) << "should be the size of the view";

    EXPECT_EQ(Eval("Util.ReleaseTargettexture(view) Util.RelseaRawImage(view) Util.RelseaRt(rt) Util.RelseaRt(nil)"),
              "");
    EXPECT_FALSE(view.GetComponent<Camera>()->target);
}

}  // namespace Quillory
