#include "../Converter.h"
#include "../Packer.h"
#include "assets/Assets.h"
#include "assets/testing/AssetTest.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/navigation/NavMeshAgent.h"
#include "engine/navigation/Navigation.h"
#include "engine/render/Mesh.h"

namespace Quillory {

namespace {

/// A simple converter that is used instead of the one for models. Creates a floor from z = -10 to 10, and from x = 0 to
/// the number in the file.
void ConvertFloor(const Source& source, std::string bytes, BundleDraft& bundle) {
    const float far = std::stof(bytes);
    const MeshData data{.vertices = {{0, 0, -10}, {0, 0, 10}, {far, 0, 10}, {far, 0, -10}},
                        .indices = {0, 1, 2, 0, 2, 3}};
    bundle.Add(source, Mesh::kAssetKind, data.Write());
}

REGISTER_CONVERTER(Floor, ".floor", TargetBundle::Own, ConvertFloor)

/// A floor with a wall at x = 15, from z = -6 to 6. There is a lane on each side of the wall. At x = 30, the floor
/// ends. Behind a gap, at x = 33, an island begins, which can be reached by a link.
const std::string kYard = R"({"objects": [
    {"name": "Floor", "layer": "Ground", "MeshCollider": {"mesh": "Model/Yard"}, "NavigationBake": {},
     "NotInThePacker": {}},
    {"name": "Wall", "position": [15, 1, 0], "BoxCollider": {"size": [1, 2, 12]}},
    {"name": "Left", "position": [15, 0, 8], "NavigationArea": {"area": "DynamicArea1", "size": [6, 1, 6]}},
    {"name": "Right", "position": [15, 0, -8], "NavigationArea": {"area": "DynamicArea2", "size": [6, 1, 6]}},
    {"name": "Island", "position": [38, 0.5, 0], "scale": [10, 1, 10], "MeshCollider": {"mesh": "Builtin/Box"}},
    {"name": "Jump", "position": [29.5, 0, 0], "NavigationLink": {"end": [4, 1, 0]}}]})";

}  // namespace

class SceneBakingTest : public AssetTest {
protected:
    void SetUp() override {
        Put("Version.xml", "<VersionData/>");
        Put("Shader/None.shader", "@kernel Main\nvoid main() {}");
        Put("Model/Yard.floor", "30");
        Put("Data/Map/Yard.scene", kYard);
    }

    void Put(const std::string& path, const std::string& bytes) { Files::Write(mContent + path, bytes); }
    /// Packs the content. Returns the error message, or an empty string on success.
    std::string PackAll() {
        try {
            Pack({{mContent}, Folders::PersistentData() + "/installed"});
            return {};
        } catch (const Error& error) {
            return error.what();
        }
    }

    void LoadYard() {
        ASSERT_EQ(PackAll(), "");
        StartAssets();
        AssetRef<SceneTemplate>("Data/Map/Yard")->Instantiate();
        TakeErrors();  // The yard contains an unknown class.
    }
    static NavMeshAgent& AddAgent(const Vector3& position) {
        auto& agent = SceneObject::Create("Bot").AddComponent<NavMeshAgent>();
        EXPECT_TRUE(agent.Warp(position));
        return agent;
    }

    static constexpr Vector3 kIsland{40, 1, 2};

    const std::string mContent = Folders::PersistentData() + "/content/";
};

TEST_F(SceneBakingTest, OnlyGameReportsUnknownClass) {
    ASSERT_EQ(PackAll(), "");
    EXPECT_TRUE(TakeErrors().empty() && SceneObject::Roots().empty());
    StartAssets();
    AssetRef<SceneTemplate>("Data/Map/Yard")->Instantiate();
    EXPECT_EQ(TakeErrors().size(), 1u);
}

TEST_F(SceneBakingTest, AgentTakesCheapLaneAroundWall) {
    LoadYard();
    // The lane of DynamicArea1 is on the positive side of the z axis, that of DynamicArea2 on the negative one.
    for (const auto& [expensiveArea, cheapSide] : {std::pair{"DynamicArea2", 1}, {"DynamicArea1", -1}}) {
        // Start nearer to the expensive lane.
        NavMeshAgent& agent = AddAgent({5, 0, -5.0f * cheapSide});
        agent.SetAreaCost(Navigation::AreaFromName(expensiveArea), 999);
        ASSERT_TRUE(agent.SetDestination(kIsland));
        bool hasPassedWall = false;
        for (int frame = 0; frame < 600; ++frame) {
            RunFrames(1);
            const Vector3 at = agent.GetTransform().Position();
            const bool isBesideWall = std::abs(at.x - 15) <= 0.5f;
            if (!isBesideWall) continue;
            hasPassedWall = true;
            ASSERT_GT(at.z * cheapSide, 6) << "the wall ends 6 m from the x axis";
        }
        EXPECT_TRUE(hasPassedWall);
        EXPECT_LT(Distance(agent.GetTransform().Position(), kIsland), 0.01f);
    }
}

TEST_F(SceneBakingTest, AgentCrossesGapOnlyByLink) {
    LoadYard();
    NavMeshAgent& agent = AddAgent({20, 0, 0});
    ASSERT_TRUE(agent.SetDestination(kIsland));
    int framesOnLink = 0;
    for (int frame = 0; frame < 400; ++frame) {
        RunFrames(1);
        framesOnLink += agent.IsOnOffMeshLink();
        const float x = agent.GetTransform().Position().x;
        const bool isAboveGap = x >= 30 && x <= 33;
        ASSERT_TRUE(!isAboveGap || agent.IsOnOffMeshLink());
    }
    // The link is 4 m long, and 1 m high. There are 30 frames per second.
    EXPECT_NEAR(framesOnLink, 30 * std::sqrt(17.0f) / agent.speed, 3);
    EXPECT_LT(Distance(agent.GetTransform().Position(), kIsland), 0.01f);
}

TEST_F(SceneBakingTest, ErrorNamesWhatPreventsBaking) {
    ASSERT_EQ(PackAll(), "");
    // Shorten the floor, so that it ends before the link starts.
    Put("Model/Yard.floor", "25");
    EXPECT_NE(PackAll().find("the link Jump ends off the mesh"), std::string::npos)
        << "the changed floor should be baked again";
    Put("Model/Yard.floor", "30");
    const std::array<std::string, 3> cases[] = {
        {"Model/Yard", "Model/Gone", "no mesh Model/Gone"},
        {"DynamicArea2", "Swamp", "no area Swamp"},
        {"[15, 1, 0]", "[9000, 1, 9000]", "too large"},
        {R"("NavigationBake": {})", R"("NavigationBake": {"cellSize": 0})", "cellSize"},
        {R"("NavigationBake": {})", R"("components": [{"class": "NavigationBake", "layers": ["Car"]}])",
         "no solid collider"},
        {"NavigationLink", "NavigationBake", "at most one"}};
    for (const auto& [sound, broken, reason] : cases) {
        Put("Data/Map/Yard.scene", std::string(kYard).replace(kYard.find(sound), sound.size(), broken));
        const std::string said = PackAll();
        EXPECT_TRUE(said.find("Yard.scene") != said.npos && said.find(reason) != said.npos) << said;
    }
    EXPECT_TRUE(SceneObject::Roots().empty());
}

}  // namespace Quillory
