#include "engine/drawing/WarmUpDraws.h"

#include "engine/shading/ParsedShader.h"

namespace Quillory {

namespace {

constexpr uint32_t kBone = VariantBits::BonesPerVertex(1), kInstanced = VariantBits::kInstanced;

std::shared_ptr<Mesh> MakeQuadWithBone() {
    MeshData quad = Mesh::BuiltIn("Builtin/Quad")->Data();
    quad.boneWeights.resize(quad.vertices.size());
    quad.bindPoses.resize(1);
    return std::make_shared<Mesh>(std::move(quad));
}

/// Returns whether the shader is for objects such as actors and scenery. The surfaces of effects have no normals.
bool IsForObjects(const ParsedShader& shader) {
    const auto usesNormals = [](const std::string& code) { return code.find("aNormal") != code.npos; };
    return usesNormals(shader.common) || std::ranges::any_of(shader.passes, usesNormals, &ShaderPass::vertex);
}

/// Returns whether the shader is for texts and images. Only these can be inside a mask, which needs this property.
bool IsForGraphics(const ParsedShader& shader) {
    return std::ranges::count(shader.properties, "_StencilComp", &ShaderProperty::name) > 0;
}

}  // namespace

struct WarmUpDraws::Sample {
    /// Null for triangles without a mesh, such as those of particles, lines and canvases.
    const Mesh* mesh = nullptr;
    uint32_t variant = 0;
    const Texture* texture = nullptr;
    const MaterialPropertyBlock* values = nullptr;
    bool isOnOverlay = false;
};

WarmUpDraws::WarmUpDraws(PlanWriter& writer)
    : mWriter(writer), mQuad(Mesh::BuiltIn("Builtin/Quad")), mQuadWithBone(MakeQuadWithBone()) {
    mFading.SetFloat("_SrcBlend", float(BlendFactor::SrcAlpha));
    mFading.SetFloat("_DstBlend", float(BlendFactor::OneMinusSrcAlpha));
    mInFront.SetFloat("_ZTest", float(CompareMode::Always));
}

void WarmUpDraws::Add(const Material& material) {
    const Mesh *quad = mQuad.get(), *quadWithBone = mQuadWithBone.get();
    // Only actors have bones. Actors and scenery fade when they are close to the camera.
    const Sample ofObjects[] = {{.mesh = quad},
                                {.mesh = quadWithBone, .variant = kBone},
                                {.mesh = quad, .variant = kInstanced},
                                {.mesh = quad, .values = &mFading},
                                {.mesh = quadWithBone, .variant = kBone, .values = &mFading}};
    const std::span<const Sample> ofTransparentObjects = std::span(ofObjects).first(2);
    const Sample ofEffects[] = {{},
                                {.texture = &mPicture},
                                {.mesh = quad},
                                {.mesh = quad, .texture = &mPicture},
                                {.mesh = quad, .variant = kInstanced},
                                {.mesh = quad, .variant = kInstanced, .texture = &mPicture},
                                {.mesh = quad, .values = &mInFront}};
    // Texts and images can also be part of the scene, such as the names of actors.
    const Sample ofGraphics[] = {
        {.mesh = quad}, {.mesh = quad, .texture = &mPicture}, {.texture = &mPicture, .isOnOverlay = true}};

    const ParsedShader& shader = *mWriter.ShaderOf(material).Parsed();
    const bool isTransparent = mWriter.QueueOf(material) >= Material::kTransparentQueue;
    std::span<const Sample> samples = ofEffects;
    if (IsForObjects(shader)) samples = isTransparent ? ofTransparentObjects : ofObjects;
    else if (IsForGraphics(shader)) samples = ofGraphics;

    // The matrix of the only bone or instance: the identity, without its last row.
    mWriter.plan.matrixRows = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}};
    for (const Sample& sample : samples) AddSample(material, sample, shader.PassNamed(ShaderPass::kShadow));
}

void WarmUpDraws::AddSample(const Material& material, const Sample& sample, int shadowPass) {
    PlannedDraw draw{.mesh = sample.mesh,
                     .variant = VariantBits::kShadows | sample.variant,
                     .material = &material,
                     .block = sample.values,
                     .texture = sample.texture,
                     .repeats = !sample.isOnOverlay};
    if (sample.mesh) {
        draw.range = sample.mesh->GetSubMesh(0);
    } else {
        const uint32_t mark = mWriter.Mark();
        mWriter.AddQuad({{-1, -1, 0}, {-1, 1, 0}, {1, 1, 0}, {1, -1, 0}}, Color::White());
        draw.range = mWriter.Since(mark);
    }

    RenderTexture& shadows = mShadows.Resized(4, 4);
    const bool castsShadow = shadowPass >= 0 && !sample.values;  // The values don't change the shadow.
    if (castsShadow) {
        mWriter.Begin("Warm-up", {.depth = &shadows});
        mWriter.Add(draw, shadowPass);
    }

    PlannedPass& pass = mWriter.Begin("Warm-up", {&mTarget.Resized(4, 4)});
    pass.shadowMap = &shadows;
    pass.testsDepth = !sample.isOnOverlay;
    mWriter.Add(draw);
    // Muzzle flashes and glowing monsters light the objects around them, which needs another variant of shaders with
    // lighting. All other shaders are already compiled.
    draw.variant |= VariantBits::kLamps;
    mWriter.Add(draw);
}

}  // namespace Quillory
