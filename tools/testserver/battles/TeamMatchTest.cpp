#include "battle/BattleWorld.h"
#include "battle/GameCoreUtil.h"
#include "battle/combat/actor/ActorDataComponent.h"
#include "battle/combat/actor/StateComponent.h"
#include "battle/match/SceneInfoComponent.h"
#include "battle/match/SceneScoreComponent.h"
#include "core/settings/Settings.h"
#include "engine/application/Application.h"
#include "engine/text/Label.h"
#include "protocol/messages/Enums.h"
#include "testserver/testing/SampleBattleTest.h"

namespace Quillory {

using namespace PbProtocol;

class TeamMatchTest : public SampleBattleTest {
protected:
    static std::string TextOf(const char* window, const char* path) {
        return need(need(SceneObject::Find(window), window).GetTransform().Find(path), path)
            .Object()
            .GetComponent<Label>()
            ->GetText();
    }
};

TEST_F(TeamMatchTest, PlaysItselfAndQuits) {
    server.options.bots.reset();
    server.options.battleSeconds = 5;
    Settings::Set("test-server", Format("127.0.0.1:{0}", server.Port()));
    Settings::Set("autoplay", "mode1");
    StartGame();
    ASSERT_TRUE(PlayUntil([] { return Application::Current().quitRequested; }));
    EXPECT_THAT(TakeLog(), ::testing::Contains(::testing::ContainsRegex("autoplay mode1: [a-z]+ [0-9]+:[0-9]+")));
    EXPECT_EQ(Stage(), "MainStage");
}

}  // namespace Quillory
