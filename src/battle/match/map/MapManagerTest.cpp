#include "battle/match/map/MapManager.h"

#include "battle/match/loading/LoadBatlleResouce.h"
#include "battle/testing/BattleTest.h"
#include "engine/physics/Collider.h"

namespace Quillory {

namespace {

template <class... Numbers>
std::string BytesOf(Numbers... numbers) {
    return (std::string(reinterpret_cast<const char*>(&numbers), sizeof numbers) + ...);
}

/// Returns the contents of a file with these records: its size, the index of its last member, the offset of this
/// member (the array), the length of the array, and the records.
std::string MapFile(int32_t count, const std::string& records) {
    constexpr int32_t kHeader = 16, kLastMember = 0, kArrayOffset = 12;
    return BytesOf(static_cast<int32_t>(kHeader + records.size()), kLastMember, kArrayOffset, count) + records;
}

/// A cell that contains one tree.
std::string CellWithOneAt(float x, float z) {
    constexpr int32_t kTree = 7;
    return MapFile(1, BytesOf(kTree, x, 0.f, z, 0.f, 0.f, 0.f, 1.f, 1.f, 1.f));
}

/// A collider with its position, rotation and scale; the length of its tag, and the tag; its layer, centre and size.
const std::string kOneBox = MapFile(
    1, BytesOf(1.f, 2.f, 3.f, 0.f, 0.f, 0.f, 1.f, 1.f, 1.f, 4) + "Wall" + BytesOf(9, 0.f, 0.f, 0.f, 4.f, 5.f, 6.f));

}  // namespace

class MapManagerTest : public BattleTest {
protected:
    MapManagerTest() {
        const char* table = R"({"_infoList": [{"_iID": 7, "_Path": "Tree", "_MaxCount": 9}]})";
        content.Bundle("things.vessand").Add("Tree", "template", R"({"name": "Tree"})");
        content.Bundle("assets/res/data/map/wide.vessa")
            .AddHidden("map/items.asset", "data", table)
            .AddHidden("map/m_collider.bytes", "text", kOneBox);
        // 6 by 6 cells, each 60 m wide, with a tree in the middle.
        for (int cell = 0; cell < 36; ++cell) {
            const int x = cell / 6, z = cell % 6;
            content.AddHidden(Format("map/m_{0}_{1}.bytes", x, z), "text",
                              CellWithOneAt(x * 60.f - 150, z * 60.f - 150));
        }
        // Only the first cell is valid. The other files contain the same cell, an invalid cell number, and no cell.
        content.Bundle("assets/res/data/map/small.vessa")
            .AddHidden("map/items.asset", "data", table)
            .AddHidden("map/m_3_3.bytes", "text", CellWithOneAt(1, 2))
            .AddHidden("map/n_3_3.bytes", "text", CellWithOneAt(5, 5))
            .AddHidden("map/m_a_3.bytes", "text", CellWithOneAt(6, 6))
            .AddHidden("map/m_3_4.bytes", "text", "junk");
        StartManagers();
        mMeshes = &SceneObject::Create("MeshRender");
    }

    void Run(Routine step) {
        battle->StartCoroutine(std::move(step));
        RunFrames(2);
    }
    /// Returns the positions of the objects that are visible from this position.
    std::set<std::pair<float, float>> VisibleObjectsFrom(float x, float z) {
        MapManager::Instance().SetPlayerPos({x, 0, z});
        std::set<std::pair<float, float>> positions;
        for (const Transform* object : mMeshes->GetTransform().Children()) {
            if (object->Position().x > -1000) positions.emplace(object->Position().x, object->Position().z);
            everSeen.insert(object);
        }
        return positions;
    }

    /// Returns the positions of the trees of the map "Wide" in the cell around this position, and in its neighbours.
    static std::set<std::pair<float, float>> TreesAround(float x, float z) {
        constexpr float kCellSize = 60, kFirstTree = -150, kLastTree = 150;
        const auto isNear = [](float tree, float camera) { return std::abs(tree - camera) < 1.5f * kCellSize; };
        std::set<std::pair<float, float>> trees;
        for (float treeX = kFirstTree; treeX <= kLastTree; treeX += kCellSize) {
            for (float treeZ = kFirstTree; treeZ <= kLastTree; treeZ += kCellSize) {
                if (isNear(treeX, x) && isNear(treeZ, z)) trees.emplace(treeX, treeZ);
            }
        }
        return trees;
    }

    std::set<const Transform*> everSeen;

private:
    SceneObject* mMeshes;
};

TEST_F(MapManagerTest, OnlyShowsCellsAroundCamera) {
    EXPECT_TRUE(VisibleObjectsFrom(0, 0).empty()) << "there should be no map yet";
    Run(LoadBatlleResouce::Instance().LoadMapItem("Wide"));

    // Move the camera across the map, and beyond its edges.
    for (float x = -175.5f; x < 260; x += 23) {
        const float z = 100 - x / 2;
        EXPECT_EQ(VisibleObjectsFrom(x, z), TreesAround(x, z)) << x << ", " << z;
    }
    EXPECT_EQ(everSeen.size(), 9u) << "objects should be reused from the pool";
    EXPECT_TRUE(VisibleObjectsFrom(1e30f, -1e30f).empty());
}

TEST_F(MapManagerTest, LoadsCollidersOfMap) {
    Run(LoadBatlleResouce::Instance().LoadMapItem("Wide"));
    Run(LoadBatlleResouce::Instance().LoadMapCollider());
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"Collider count:1"});
    EXPECT_EQ(SceneObject::FindWithTag("Wall")->GetComponent<BoxCollider>()->Size(), Vector3(4, 5, 6));
}

TEST_F(MapManagerTest, NextMapReplacesFirstOne) {
    Run(LoadBatlleResouce::Instance().LoadMapItem("Wide"));
    Run(LoadBatlleResouce::Instance().LoadMapCollider());
    VisibleObjectsFrom(0, 0);
    TakeErrors();
    Run(LoadBatlleResouce::Instance().LoadMapItem("Small"));
    EXPECT_EQ(TakeErrors().size(), 3u) << "should report the three invalid files";
    EXPECT_EQ(VisibleObjectsFrom(0, 0), (std::set<std::pair<float, float>>{{1, 2}}));
    EXPECT_FALSE(MapManager::Instance().MapColliders);
}

TEST_F(MapManagerTest, AcceptsCellsWithoutObjects) {
    constexpr int32_t kFileSize = 16, kLastMember = 0, kNoArray = 0, kIgnoredLength = 5, kNullArray = -1;
    EXPECT_TRUE(ReadMapSplitInfo(BytesOf(-1)).objList.empty());
    EXPECT_TRUE(ReadMapSplitInfo(BytesOf(kFileSize, kLastMember, kNoArray, kIgnoredLength)).objList.empty());
    EXPECT_TRUE(ReadMapSplitInfo(MapFile(kNullArray, "")).objList.empty());
}

TEST_F(MapManagerTest, RejectsMalformedFiles) {
    EXPECT_THROW(ReadMapSplitInfo(CellWithOneAt(NAN, 0)), Error);
    for (size_t size = 0; size < kOneBox.size(); ++size)
        EXPECT_THROW(ReadColliderTransform(kOneBox.substr(0, size)), Error);
    // Replace the four numbers in the header, and the length of the tag, with one that is far too high. The tag comes
    // after the header and nine numbers.
    constexpr size_t kTagLength = 16 + 9 * sizeof(float);
    for (const size_t offset : {size_t{0}, size_t{4}, size_t{8}, size_t{12}, kTagLength}) {
        EXPECT_THROW(ReadColliderTransform(std::string(kOneBox).replace(offset, 4, BytesOf(INT32_MAX))), Error)
            << offset;
    }
}

}  // namespace Quillory
