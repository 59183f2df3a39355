#include "platform/telemetry/DataPostManager.h"

#include "engine/application/Application.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

class DataPostManagerTest : public GameTest {
protected:
    std::vector<std::string> Posted(const std::string& mask) {
        manager.uploadMask = [mask] { return mask; };
        std::vector<std::string> names;
        manager.service = [&](const TelemetryEvent& event) { names.push_back(event.name); };
        for (const int type : {int(FDT_GAME_START), int(FDT_INIT_BUNDLE), int(FDT_FPS), int(INSERT_AD_CLOSE), 99}) {
            manager.PostData(static_cast<FunnelDataType>(type), "");
        }
        return names;
    }

    DataPostManager& manager = DataPostManager::sharedInstance();
};

TEST_F(DataPostManagerTest, PostsTheGroupsOfTheMask) {
    using ::testing::ElementsAre;
    EXPECT_THAT(Posted("5"), ElementsAre("FDT_GAME_START", "FDT_FPS", "99"));
    EXPECT_THAT(Posted("0"), ElementsAre());
    EXPECT_EQ(Posted("").size(), 5u);
    EXPECT_EQ(Posted("5x").size(), 5u);
}

TEST_F(DataPostManagerTest, TellsTheDeviceWithEachEvent) {
    manager.installedVersion = [] { return InstalledVersions{.AppVersion = "2.1.0"}; };
    Application::Current().carrierNetwork = true;
    EventProperties& own = manager.GetEventPropertiesDic();
    own = {{"code", "7"}, {"nothing", ""}};
    manager.PostData("Custom", "tag", &own);
    EventProperties sent = manager.LastEvents().back().properties;
    sent.erase("realTime");
    EXPECT_EQ(sent, (EventProperties{{"Platform", "2"},
                                     {"Source", "Client"},
                                     {"UserID", "0"},
                                     {"Version", "2.1.0"},
                                     {"code", "7"},
                                     {"eventId", "Custom"},
                                     {"network", "3G/4G"},
                                     {"tagName", "tag"}}));
    EXPECT_TRUE(manager.GetEventPropertiesDic().empty());
}

TEST_F(DataPostManagerTest, KeepsTheNameOfTheDevice) {
    manager.OnGameInitFinish();
    const std::string id = manager.UserProperties().at("DeviceID");
    EXPECT_EQ(id.size(), 32u);
    manager.OnGameInitFinish();
    EXPECT_EQ(manager.UserProperties().at("DeviceID"), id);
}

}  // namespace Quillory
