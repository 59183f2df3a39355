#include <stb_image_write.h>

#include "../testing/PackTest.h"
#include "core/strings/StringFunctions.h"
#include "engine/render/materials/Texture.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

namespace {

/// A triangle that faces +z. Its tip is attached to the knee, which bends by 90 degrees about the z axis in one second.
/// Its base colour is 0.25 in the linear colour space, which is 0.5 in ours.
const std::string kLeg = R"({"asset": {"version": "2.0"}, "scene": 0, "scenes": [{"nodes": [0, 2]}],
  "nodes": [{"name": "Hip", "matrix": [1,0,0,0, 0,1,0,0, 0,0,1,0, 1,0,0,1], "children": [1]},
            {"name": "Knee/1", "translation": [0, 1, 0]}, {"name": "Skin", "mesh": 0, "skin": 0}],
  "skins": [{"joints": [0, 1], "inverseBindMatrices": 4}],
  "meshes": [{"extras": {"targetNames": ["Fat"]}, "primitives": [{"indices": 3, "material": 0,
              "attributes": {"POSITION": 0, "JOINTS_0": 1, "WEIGHTS_0": 2}, "targets": [{"POSITION": 7}]}]}],
  "materials": [{"pbrMetallicRoughness": {"baseColorFactor": [0.25, 1, 1, 1], "baseColorTexture": {"index": 0}}}],
  "textures": [{"source": 0}], "images": [{"uri": "../Pictures/Skin.jpg"}],
  "animations": [{"name": "Bend", "samplers": [{"input": 5, "output": 6}],
                  "channels": [{"sampler": 0, "target": {"node": 1, "path": "rotation"}}]}],
  "accessors": [
    {"bufferView": 0, "componentType": 5126, "count": 3, "type": "VEC3"},
    {"bufferView": 1, "componentType": 5121, "count": 3, "type": "VEC4"},
    {"bufferView": 1, "byteOffset": 12, "componentType": 5121, "normalized": true, "count": 3, "type": "VEC4"},
    {"bufferView": 1, "byteOffset": 24, "componentType": 5121, "count": 3, "type": "SCALAR"},
    {"bufferView": 0, "byteOffset": 36, "componentType": 5126, "count": 2, "type": "MAT4"},
    {"bufferView": 0, "byteOffset": 164, "componentType": 5126, "count": 2, "type": "SCALAR"},
    {"bufferView": 0, "byteOffset": 172, "componentType": 5126, "count": 2, "type": "VEC4"},
    {"componentType": 5126, "count": 3, "type": "VEC3", "sparse": {"count": 1,
     "indices": {"bufferView": 1, "byteOffset": 26, "componentType": 5121}, "values": {"bufferView": 0}}}],
  "bufferViews": [{"buffer": 0, "byteLength": 204}, {"buffer": 0, "byteOffset": 204, "byteLength": 28}],
  "buffers": [{"uri": "Leg.bin", "byteLength": 232}]})";

std::string LegBuffer() {
    // clang-format off
    const float numbers[] = {1, 0, 0,  2, 0, 0,  1, 4, 0.5f,
                             1, 0, 0, 0,  0, 1, 0, 0,  0, 0, 1, 0,  -1, 0, 0, 1,
                             1, 0, 0, 0,  0, 1, 0, 0,  0, 0, 1, 0,  -1, -1, 0, 1,
                             0, 1,
                             0, 0, 0, 1,  0, 0, 0.70710678f, 0.70710678f};
    const uint8_t bytes[] = {0, 0, 0, 0,  0, 0, 0, 0,  0, 1, 0, 0,
                             255, 0, 0, 0,  255, 0, 0, 0,  0, 255, 0, 0,
                             0, 1, 2, 0};
    // clang-format on
    return std::string(reinterpret_cast<const char*>(numbers), sizeof numbers).append(bytes, std::end(bytes));
}

std::string BinaryLeg() {
    const auto number = [](uint32_t value) { return std::string(reinterpret_cast<const char*>(&value), 4); };
    std::string json = ReplaceAll(kLeg, R"("uri": "Leg.bin", )", "");
    json.resize((json.size() + 3) / 4 * 4, ' ');
    const std::string chunks = number(json.size()) + "JSON" + json + number(232) + std::string("BIN", 4) + LegBuffer();
    return "glTF" + number(2) + number(12 + chunks.size()) + chunks;
}

}  // namespace

class GltfTest : public PackTest {
protected:
    GltfTest() {
        std::string picture;
        const uint8_t pixels[2 * 3] = {};
        const auto append = [](void* to, void* data, int size) {
            static_cast<std::string*>(to)->append(static_cast<char*>(data), size);
        };
        stbi_write_jpg_to_func(append, &picture, 2, 1, 3, pixels, 90);
        Put("Pictures/Skin.jpg", picture);
        Put("Model/Leg.bin", LegBuffer());
    }

    /// Packs the leg in both formats.
    void PackLegs() {
        Put("Model/Text.gltf", kLeg);
        Put("Model/Binary.glb", BinaryLeg());
        PackAll();
        StartAssets();
    }
    static constexpr const char* kPackedLegs[] = {"Model/Text", "Model/Binary"};
};

TEST_F(GltfTest, ModelIsConvertedToOurCoordinatesAndColours) {
    PackLegs();
    for (const char* path : kPackedLegs) {
        SceneObject& leg = Make(path);
        ASSERT_TRUE(leg.GetTransform().Find("Hip/Knee_1"));
        const auto& skin = *leg.GetComponentInChildren<SkinnedMeshRenderer>();
        const MeshData& mesh = skin.mesh->Data();
        const auto corner = [&](int n) { return mesh.vertices[mesh.indices[n]]; };
        // The triangle of kLeg should still face +z. Its x coordinates are negated.
        EXPECT_GT(Cross(corner(1) - corner(0), corner(2) - corner(0)).z, 0);
        EXPECT_GT(mesh.normals[0].z, 0.9f);
        EXPECT_EQ(mesh.blendShapes.at(skin.mesh->BlendShapeIndex("Fat")).deltaVertices[2], (Vector3{-1, 0, 0}));
        EXPECT_EQ(skin.SharedMaterial()->GetColor("_Color").r, 0.5f);
        EXPECT_EQ(skin.SharedMaterial()->GetTexture("_MainTex")->Width(), 2);
    }
}

TEST_F(GltfTest, ClipBendsSkinnedModel) {
    PackLegs();
    for (const char* path : kPackedLegs) {
        SceneObject& leg = Make(path);
        const auto& skin = *leg.GetComponentInChildren<SkinnedMeshRenderer>();
        // The clip turns the tip by 90 degrees about the knee, which is at (-1, 1, 0). The other corners stay.
        constexpr int kTip = 2, kCorner = 1;
        EXPECT_LT(Distance(SkinnedVertex(skin, kTip), {-1, 4, 0.5f}), 1e-4f);
        ASSERT_TRUE(leg.GetComponent<Animation>()->Play("Bend"));
        RunFrames(40);
        EXPECT_LT(Distance(SkinnedVertex(skin, kTip), {2, 1, 0.5f}), 1e-4f);
        EXPECT_LT(Distance(SkinnedVertex(skin, kCorner), {-2, 0, 0}), 1e-4f);
    }
}

TEST_F(GltfTest, TemplateChangesComponentsOfIncludedModel) {
    Put("Own.prefab", R"({"name": "Own", "model": "Model/Text", "Animation": {"merge": true, "playAutomatically": true},
        "children": [{"name": "Skin", "SkinnedMeshRenderer": {"merge": true, "materials": ["Ink"]}}]})");
    Put("Ink.mat", R"({"shader": "Quillory/Unlit"})");
    PackLegs();
    SceneObject& leg = Make("Own");
    ASSERT_EQ(leg.GetComponentsInChildren<SkinnedMeshRenderer>().size(), 1u);
    const auto& skin = *leg.GetComponentInChildren<SkinnedMeshRenderer>();
    EXPECT_EQ(skin.SharedMaterial()->ShaderName(), "Quillory/Unlit");
    RunFrames(40);
    EXPECT_LT(Distance(SkinnedVertex(skin, 2), {2, 1, 0.5f}), 1e-4f) << "the clip should have bent the leg";
}

TEST_F(GltfTest, RejectsInvalidFiles) {
    Files::Write(mContent + "../Outside.bin", LegBuffer());
    // Each case replaces the first text in `kLeg` by the second. For example, a wrong offset makes an accessor read
    // another part of the buffer. The third text must be a part of the error message.
    const std::array<std::string, 3> cases[] = {
        {R"("count": 3, "type": "VEC3"},)", R"("count": 10000000, "type": "VEC3"},)", "does not fit buffer view"},
        {R"("joints": [0, 1])", R"("joints": [0, 9])", "no node 9"},
        {R"("joints": [0, 1])", R"("joints": [0])", "no joint 1"},
        {"Leg.bin", "../../Outside.bin", "in the content"},
        {"Leg.bin", mContent + "Model/Leg.bin", "in the content"},
        {"../Pictures/Skin.jpg", "Leg.bin", "neither PNG nor JPEG"},
        {R"("byteLength": 28)", R"("byteLength": 29)", "does not fit its buffer"},
        // The corners of the triangle, and the index of the vertex that "Fat" moves, are read from the weights.
        {R"("byteOffset": 24)", R"("byteOffset": 12)", "no vertex 255"},
        {R"("byteOffset": 26)", R"("byteOffset": 12)", "a missing element"},
        {R"("children": [1])", R"("children": [1, 0])", "contains itself"},
        // The times of the animation are read from the positions of the vertices.
        {R"("byteOffset": 164)", R"("byteOffset": 0)", "must rise"},
        {R"("output": 6)", R"("output": 2)", "different numbers of times"},
        {R"("scene": 0)", R"("extensionsRequired": ["KHR_draco_mesh_compression"])",
         "KHR_draco_mesh_compression is not supported"},
        // The library rejects this with a message of its own.
        {R"("scene": 0)", R"("extras": )" + std::string(100000, '[') + std::string(100000, ']'), /*any message*/ ""}};
    ASSERT_EQ(PackError("Model/Leg.gltf", kLeg), "");
    for (const auto& [sound, broken, reason] : cases) {
        const std::string said = PackError("Model/Leg.gltf", ReplaceAll(kLeg, sound, broken));
        EXPECT_TRUE(!said.empty() && said.find(reason) != said.npos) << broken.substr(0, 60) << ": " << said;
    }
}

TEST_F(GltfTest, RejectsTruncatedBinaryFile) {
    const std::string binary = BinaryLeg();
    for (uint32_t length = 12; length < binary.size(); length += 7) {
        // Also adjust the length in the header.
        const std::string cut = binary.substr(0, length).replace(8, 4, reinterpret_cast<const char*>(&length), 4);
        EXPECT_NE(PackError("Model/Leg.glb", cut), "") << length;
    }
}

TEST_F(GltfTest, HostileValuesGiveErrorOrModel) {
    size_t refused = 0;
    const std::vector<std::string> mutations = MutationsOf(kLeg);
    for (const std::string& text : mutations) refused += !PackError("Model/Leg.gltf", text).empty();
    EXPECT_GT(refused, mutations.size() / 2);
}

}  // namespace Quillory
