#include "engine/render/Mesh.h"

#include "engine/render/MeshRenderer.h"
#include "engine/testing/GameTest.h"

namespace Quillory {

namespace {

/// Returns a positive volume if the triangles face outwards.
float VolumeOf(const MeshData& data) {
    float volume = 0;
    for (size_t i = 0; i < data.indices.size(); i += 3) {
        const auto corner = [&](size_t k) { return data.vertices[data.indices[i + k]]; };
        volume += Dot(corner(0), Cross(corner(1), corner(2))) / 6;
    }
    return volume;
}

/// Returns a quad with one bone. In the rest pose, the bone is 1 m above the origin.
MeshData SkinnedQuad() {
    MeshData data = Mesh::BuiltIn("Builtin/Quad")->Data();
    data.boneWeights.resize(4);
    data.bindPoses = {Matrix4x4::TRS({0, -1, 0}, {}, Vector3::One())};
    data.subMeshes = {{0, 3}, {3, 3}};
    data.blendShapes = {{"smile", std::vector<Vector3>(4, Vector3::Up())}};
    return data;
}

}  // namespace

using MeshTest = GameTest;

TEST_F(MeshTest, BuiltInShapesAreClosedAndFaceOutwards) {
    // All shapes are 1 m wide. The cylinder is 2 m high. The capsule consists of a cylinder with a height of 1 m and
    // two hemispheres.
    constexpr float kSphereVolume = kPi / 6, kCylinderVolumePerMetre = kPi / 4;
    const std::pair<const char*, float> shapes[] = {{"Builtin/Box", 1},
                                                    {"Builtin/Sphere", kSphereVolume},
                                                    {"Builtin/Cylinder", 2 * kCylinderVolumePerMetre},
                                                    {"Builtin/Capsule", 1 * kCylinderVolumePerMetre + kSphereVolume}};
    for (const auto& [path, volume] : shapes) {
        const MeshData& data = AssetRef<Mesh>(path)->Data();
        // Round shapes consist of flat triangles, which makes them slightly smaller.
        EXPECT_NEAR(VolumeOf(data), volume, volume * 0.03f) << path;
        MeshData again = data;
        again.RecalculateNormals();
        for (const uint32_t i : data.indices) ASSERT_GT(Dot(again.normals[i], data.normals[i]), 0.9f) << path;
    }
}

TEST_F(MeshTest, CombinesMirroredAndPaintedBoxes) {
    const auto box = Mesh::BuiltIn("Builtin/Box");
    MeshData red = box->Data();
    red.colors.assign(red.vertices.size(), {255, 0, 0, 255});
    const Mesh painted(red);
    // The last instance has no mesh, and must be ignored.
    const CombineInstance boxes[] = {
        {box.get(), 0, Matrix4x4::TRS({5, 0, 0}, {}, {-2, 1, 1})}, {&painted}, {box.get()}, {}};
    const Mesh both(Mesh::Combine(boxes));
    // The first box is twice as wide as the other two, mirrored, and moved by 5 m.
    EXPECT_NEAR(VolumeOf(both.Data()), 2 + 1 + 1, 1e-4f);
    EXPECT_EQ(both.GetBounds().Max().x, 5 + 2 / 2);
    ASSERT_EQ(box->Data().normals[0], Vector3::Right());
    EXPECT_EQ(both.Data().normals[0], Vector3::Left()) << "should be mirrored";
    // Only the second box has colours. The others must become white.
    const size_t boxVertices = box->VertexCount();
    const auto greenOfBox = [&](size_t index) { return both.Data().colors[index * boxVertices].g; };
    EXPECT_TRUE(greenOfBox(0) == 255 && greenOfBox(1) == 0 && greenOfBox(2) == 255);
}

TEST_F(MeshTest, CombinedPartsKeepTheirBones) {
    const Mesh skinned(SkinnedQuad());
    // Each of the two sub-meshes is a triangle, which uses three of the four vertices.
    const CombineInstance halves[] = {{&skinned, 0}, {&skinned, 1}};
    const MeshData whole = Mesh::Combine(halves, {.mergeSubMeshes = false});
    EXPECT_EQ(whole.vertices.size(), 2 * 4u);
    constexpr size_t kSecondPart = 4;
    EXPECT_EQ(whole.boneWeights[kSecondPart].bones[0], 1) << "the second part must have its own bone";
    EXPECT_EQ(whole.subMeshes.at(1).start, 3u);
    EXPECT_EQ(Mesh::Combine(halves, {.usedVerticesOnly = true}).vertices.size(), 2 * 3u);
}

TEST_F(MeshTest, TruncatedOrChangedFilesNeverLeadOutOfRange) {
    const std::string file = SkinnedQuad().Write();
    EXPECT_EQ(ReadAsset<Mesh>(file)->Data().Write(), file);
    EXPECT_THROW(MeshData::Read(file + "x"), Error);
    for (size_t at = 0; at < file.size(); ++at) {
        EXPECT_THROW(MeshData::Read(file.substr(0, at)), Error);
        std::string changed = file;
        changed[at] = '\xff';
        try {
            const auto mesh = ReadAsset<Mesh>(changed);
            const CombineInstance parts[] = {{mesh.get(), 0}, {mesh.get(), 1}};
            EXPECT_EQ(Mesh::Combine(parts).Fault(), nullptr) << at;
        } catch (const Error&) {
            // Most of the changed files are invalid, so `ReadAsset` may throw.
        }
    }

    // The quad only has the vertices 0 to 3.
    Mesh mesh(SkinnedQuad());
    EXPECT_FALSE(mesh.Edit([](MeshData& data) { data.indices[0] = 4; }));
    EXPECT_TRUE(TakeErrors().size() == 1 && mesh.Indices(0).empty());
}

TEST_F(MeshTest, SkinnedBoundsFollowBones) {
    auto& renderer = SceneObject::Create("body").AddComponent<SkinnedMeshRenderer>();
    renderer.mesh = std::make_shared<Mesh>(SkinnedQuad());
    Transform& bone = SceneObject::Create("bone").GetTransform();
    bone.SetLocalPose({40, 0, 0}, Quaternion::Euler(30, 60, 0), {2, 2, 2});
    renderer.bones = {&bone};
    std::vector<Matrix4x4> skin;
    renderer.AppendSkinMatrices(skin);
    for (const Vector3& vertex : renderer.mesh->Data().vertices) {
        // In the rest pose, the bone is 1 m above the origin.
        const Vector3 position = bone.TransformPoint(vertex - Vector3::Up());
        EXPECT_LT(Distance(skin.at(0).MultiplyPoint(vertex), position), 1e-4f);
        EXPECT_TRUE(renderer.WorldBounds().Contains(position));
    }
    EXPECT_FALSE(renderer.WorldBounds().Contains({}));
}

}  // namespace Quillory
