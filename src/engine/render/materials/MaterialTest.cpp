#include "engine/render/materials/Material.h"

#include "engine/render/Graphics.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/materials/ShaderGlobals.h"
#include "engine/testing/GameTest.h"
#include "engine/testing/Mutations.h"

namespace Quillory {

namespace {

/// A PNG file with a red pixel above a blue one.
constexpr char kTwoPixels[] =
    "\x89\x50\x4e\x47\x0d\x0a\x1a\x0a\x00\x00\x00\x0d\x49\x48\x44\x52\x00\x00\x00\x01\x00\x00\x00\x02\x08\x02"
    "\x00\x00\x00\x16\xe3\x21\x70\x00\x00\x00\x0d\x49\x44\x41\x54\x78\x9c\x63\xf8\xcf\x00\x02\xff\x01\x08\x00"
    "\x01\xff\xd9\x90\xbb\x35\x00\x00\x00\x00\x49\x45\x4e\x44\xae\x42\x60\x82";

std::shared_ptr<Texture> TextureOf(const std::string& file, Texture::Header size = {1, 2}) {
    return ReadAsset<Texture>(std::string(reinterpret_cast<const char*>(&size), sizeof size) + file);
}

/// The file of a material. There is no texture "Picture/Gone".
constexpr const char* kWood = R"({"shader": "Lit", "keywords": ["RIM"], "floats": {"_Gloss": 0.5},
    "colors": {"_Color": [1, 0.5, 0, 1]}, "textures": {"_MainTex": "Picture/Wood", "_Bump": "Picture/Gone"}})";

}  // namespace

using MaterialTest = GameTest;

TEST_F(MaterialTest, RendererCopiesSharedMaterialOnce) {
    AssetPaths::Put("Picture/Wood", Texture::White());
    // The material has the keyword "RIM", a gloss of 0.5, an orange colour, and two textures, of which "_Bump" doesn't
    // exist.
    const auto wood = ReadAsset<Material>(kWood);
    auto& renderer = SceneObject::Create("plank").AddComponent<MeshRenderer>();
    renderer.SetSharedMaterial(wood.get());
    Material* copy = renderer.GetMaterial();
    copy->SetFloat("_Gloss", 1);
    copy->DisableKeyword("RIM");
    EXPECT_TRUE(copy == renderer.GetMaterial() && copy == renderer.SharedMaterial());
    EXPECT_TRUE(wood->GetFloat("_Gloss") == 0.5f && wood->IsKeywordEnabled("RIM"))
        << "the original must keep the values of its file";

    EXPECT_EQ(copy->GetVector("_Color").y, 0.5f) << "the copy must have the other values of the original";
    EXPECT_EQ(copy->GetTexture("_MainTex"), Texture::White().get());
    // The missing texture must only be reported once.
    EXPECT_TRUE(!copy->GetTexture("_Bump") && !copy->GetTexture("_Bump"));
    EXPECT_EQ(TakeErrors(), std::vector<std::string>{"No texture asset Picture/Gone"});
}

TEST_F(MaterialTest, MalformedFileIsReadOrRejected) {
    // Any other exception than `Error` would fail the test. Materials that are read must have finite values.
    int read = 0, refused = 0;
    for (const std::string& text : MutationsOf(kWood)) {
        try {
            read += std::isfinite(ReadAsset<Material>(text)->GetFloat("_Gloss"));
        } catch (const Error&) {
            ++refused;
        }
    }
    TakeErrors();
    EXPECT_EQ(size_t(read + refused), MutationsOf(kWood).size());
}

TEST_F(MaterialTest, ImagesAreDecodedBottomUpOrAreMagenta) {
    const std::string file(kTwoPixels, sizeof kTwoPixels - 1);
    const auto image = TextureOf(file);
    EXPECT_EQ(image->GetPixel(0, 0), (Color32{0, 0, 255, 255}));
    EXPECT_EQ(image->GetPixel(5, 5), (Color32{255, 0, 0, 255}));
    for (const auto& broken : {TextureOf(file.substr(0, 45)), TextureOf(file, {2, 2}), TextureOf("GIF89a")}) {
        EXPECT_EQ(broken->GetPixel(0, 0), (Color32{255, 0, 255, 255}));
        EXPECT_EQ(TakeErrors().size(), 1u);
    }
    EXPECT_TRUE(TextureOf(file, {65536, 65536})->Pixels().empty());
}

TEST_F(MaterialTest, TemporaryTexturesAreReusedAndDestroyedWhenIdle) {
    const Ref<RenderTexture> first = RenderTexture::GetTemporary(64, 32, 16).get();
    EXPECT_NE(RenderTexture::GetTemporary(64, 32, 16).get(), first.Get()) << "the first texture is still in use";
    RenderTexture::ReleaseTemporary(first.Get());
    EXPECT_NE(RenderTexture::GetTemporary(64, 32).get(), first.Get()) << "the first texture has another depth format";
    EXPECT_EQ(RenderTexture::GetTemporary(64, 32, 16).get(), first.Get());
    RenderTexture::ReleaseTemporary(first.Get());
    RenderTexture::ReleaseTemporary(first.Get());
    EXPECT_EQ(TakeErrors().size(), 1u) << "must report the second release";

    // A released texture is kept for 15 frames.
    RunFrames(20);
    EXPECT_FALSE(first);
}

TEST_F(MaterialTest, HeadlessCommandListsSetGlobalsAndReadZeros) {
    CommandList list;
    list.SetGlobal("_Wind", 2.0f);
    Graphics::Execute(list);
    ShaderGlobals::Values().SetFloatArray("_Marks", std::vector<float>(200));
    EXPECT_EQ(ShaderGlobals::Values().GetFloat("_Wind"), 2);
    EXPECT_EQ(ShaderGlobals::Values().GetFloatArray("_Marks").size(), 128u) << "longer arrays should be truncated";

    // Without a graphics device, a buffer returns zeros instead of its data. It only has room for the first two
    // numbers.
    std::array sums{1, 2, 3};
    ComputeBuffer buffer(/*count=*/2, /*stride=*/sizeof(int));
    buffer.SetData(std::as_bytes(std::span(sums)));
    buffer.GetData(std::as_writable_bytes(std::span(sums)));
    EXPECT_EQ(sums, (std::array{0, 0, 3}));
}

}  // namespace Quillory
