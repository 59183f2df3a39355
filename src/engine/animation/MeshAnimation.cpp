#include "engine/animation/MeshAnimation.h"

#include "engine/animation/Pose.h"
#include "engine/animation/StrictRead.h"
#include "engine/render/MeshRenderer.h"

namespace Quillory {

namespace {

/// Maximum number of vertices, summed over all parts and frames. Each takes 24 bytes.
constexpr double kMaxBakedVertices = 20e6;

/// Index of a file with a `MeshAnimation`. The file contains the size of the index as a 32-bit number, the index as
/// JSON, and one mesh for each skinned renderer of the model. Each frame of the animation is stored as two blend shapes
/// of these meshes: the first contains the offsets of the vertices, the second those of the normals.
struct BakedIndex {
    struct Clip {
        Json timing;
        uint32_t frames = 0;

        FIELDS(Clip, timing, frames)
    };
    struct Part {
        std::string name;
        uint32_t bytes = 0;

        FIELDS(Part, name, bytes)
    };

    std::vector<Clip> clips;
    std::vector<Part> parts;

    FIELDS(BakedIndex, clips, parts)
};

Json TimingOf(const std::string& name, const AnimationClip& clip) {
    Json::List events;
    for (const AnimationEvent& event : clip.events) events.push_back(event.Write());
    return Json::Members{{"name", name}, {"length", double(clip.length)}, {"loop", clip.loop}, {"events", events}};
}

MeshData WithoutBones(MeshData data) {
    if (data.normals.empty()) data.RecalculateNormals();
    data.boneWeights.clear();
    data.bindPoses.clear();
    data.blendShapes.clear();
    data.tangents.clear();
    return data;
}

/// Returns the renderers' meshes in their rest poses, without bones. Throws `Error` if a renderer has no mesh with
/// bones.
std::vector<MeshData> RestMeshesOf(std::span<SkinnedMeshRenderer* const> renderers) {
    std::vector<MeshData> meshes;
    for (const SkinnedMeshRenderer* renderer : renderers) {
        if (!renderer->mesh || renderer->mesh->Data().boneWeights.empty())
            throw Error(renderer->Object().Name() + " has no mesh with bones");
        meshes.push_back(WithoutBones(renderer->mesh->Data()));
    }
    return meshes;
}

/// Appends the renderer's current pose to `baked`, its mesh in the rest pose, as two blend shapes: the offsets of the
/// vertices, and the offsets of the normals. `root` is the transform of the model.
void AddBakedFrame(const SkinnedMeshRenderer& renderer, const Transform& root, MeshData& baked) {
    std::vector<Matrix4x4> bones;
    renderer.AppendSkinMatrices(bones);
    for (Matrix4x4& bone : bones) bone = root.WorldToLocalMatrix() * bone;
    const std::vector<BoneWeight>& skin = renderer.mesh->Data().boneWeights;
    BlendShape positions, normals;
    for (size_t i = 0; i < baked.vertices.size(); ++i) {
        // Each vertex follows up to four bones. The weights of unused ones are 0.
        Vector3 position, normal;
        for (int n = 0; n < 4; ++n) {
            position += bones[skin[i].bones[n]].MultiplyPoint3x4(baked.vertices[i]) * skin[i].weights[n];
            normal += bones[skin[i].bones[n]].MultiplyVector(baked.normals[i]) * skin[i].weights[n];
        }
        positions.deltaVertices.push_back(position - baked.vertices[i]);
        normals.deltaVertices.push_back(normal.Normalized() - baked.normals[i]);
    }
    baked.blendShapes.push_back(std::move(positions));
    baked.blendShapes.push_back(std::move(normals));
}

/// Returns the content of the asset file: its index, followed by the meshes. `index` must already contain the clips.
std::string WriteBaked(BakedIndex index, std::span<SkinnedMeshRenderer* const> renderers,
                       const std::vector<MeshData>& parts) {
    std::string meshes;
    for (size_t i = 0; i < parts.size(); ++i) {
        if (const char* fault = parts[i].Fault()) throw Error(fault);
        const std::string bytes = parts[i].Write();
        index.parts.push_back({.name = renderers[i]->Object().Name(), .bytes = static_cast<uint32_t>(bytes.size())});
        meshes += bytes;
    }
    const std::string text = PrintRecord(index);
    const auto length = static_cast<uint32_t>(text.size());
    return std::string(reinterpret_cast<const char*>(&length), sizeof length) + text + meshes;
}

/// Removes `count` bytes from the start of `bytes`, and returns them. Throws `Error` if there are fewer.
std::string_view TakeBakedBytes(std::string_view& bytes, size_t count) {
    if (count > bytes.size()) throw Error("the file is truncated");
    const std::string_view taken = bytes.substr(0, count);
    bytes.remove_prefix(count);
    return taken;
}

}  // namespace

size_t MeshAnimation::Clip::FrameAt(double time) const {
    const float part = timing->length > 0 ? TimeInClip(time, timing->length, timing->loop) / timing->length : 0;
    return firstFrame + RoundToInt(double(Clamp01(part)) * (frames - 1));
}

std::string MeshAnimation::Bake(SceneObject& model, std::span<const NamedClip> clips, float framesASecond) {
    const auto renderers = model.GetComponentsInChildren<SkinnedMeshRenderer>(true);
    if (renderers.empty() || clips.empty()) throw Error("needs a model with a skinned mesh, and at least one clip");
    if (!(framesASecond >= 1 && framesASecond <= 120)) throw Error("the animation must have 1 to 120 frames a second");

    std::vector<MeshData> parts = RestMeshesOf(renderers);
    double verticesPerFrame = 0;
    for (const MeshData& part : parts) verticesPerFrame += part.vertices.size();

    BakedIndex index;
    double bakedVertices = 0;
    for (const auto& [name, clip] : clips) {
        // There is a frame at the start of the clip, and another one after each step.
        const int steps = std::max(1, RoundToInt(clip->length * framesASecond));
        const int frames = steps + 1;
        bakedVertices += verticesPerFrame * frames;
        if (bakedVertices > kMaxBakedVertices) throw Error("the model has too many vertices for this number of frames");
        index.clips.push_back({.timing = TimingOf(name, *clip), .frames = static_cast<uint32_t>(frames)});

        // Move the model through the clip.
        Pose pose;
        const BoundClip bound = pose.Bind(clip, model);
        for (int step = 0; step <= steps; ++step) {
            pose.Add(bound, clip->length * step / steps, /*weight=*/1);
            pose.EndLayer();
            pose.Apply(Pose::Unanimated::Keep);
            for (size_t i = 0; i < parts.size(); ++i) AddBakedFrame(*renderers[i], model.GetTransform(), parts[i]);
        }
        pose.Restore();
    }
    return WriteBaked(std::move(index), renderers, parts);
}

/// `BakedIndex` describes the layout of the file.
MeshAnimation::MeshAnimation(const AssetSource& source) {
    std::string_view bytes = source.bytes;
    const size_t indexSize = TakeHeader<uint32_t>(bytes);
    const auto index = ReadStrictly<BakedIndex>(ParseStrictly(TakeBakedBytes(bytes, indexSize)), "index");

    // The frames of all clips are numbered consecutively.
    size_t frames = 0;
    for (const BakedIndex::Clip& clip : index.clips) {
        if (clip.frames == 0) throw Error("a clip without frames");
        mClips.push_back({.timing = std::make_shared<const AnimationClip>(clip.timing, ""),
                          .firstFrame = frames,
                          .frames = clip.frames});
        frames += clip.frames;
    }

    for (const BakedIndex::Part& stored : index.parts) {
        Part part{.name = stored.name, .rest = MeshData::Read(TakeBakedBytes(bytes, stored.bytes))};
        // Keep the shapes apart from the rest pose, which is copied for each frame.
        part.shapes = std::exchange(part.rest.blendShapes, {});
        const size_t shapes = 2 * frames;
        if (part.shapes.size() != shapes || part.rest.normals.empty())
            throw Error("the number of frames doesn't match the clips");
        part.frames.resize(frames);
        mParts.push_back(std::move(part));
    }
    if (!bytes.empty()) throw Error("unexpected data after the last mesh");
}

const MeshAnimation::Clip* MeshAnimation::FindClip(std::string_view name) const {
    for (const Clip& clip : mClips) {
        if (clip.timing->name == name) return &clip;
    }
    return nullptr;
}

const std::shared_ptr<Mesh>& MeshAnimation::Frame(size_t part, size_t frame) const {
    const Part& baked = mParts[part];
    if (baked.frames[frame]) return baked.frames[frame];
    // Despite its name, `deltaVertices` of the second shape contains the offsets of the normals.
    const std::vector<Vector3>& vertexOffsets = baked.shapes[2 * frame].deltaVertices;
    const std::vector<Vector3>& normalOffsets = baked.shapes[2 * frame + 1].deltaVertices;
    MeshData data = baked.rest;
    for (size_t i = 0; i < data.vertices.size(); ++i) {
        data.vertices[i] += vertexOffsets[i];
        data.normals[i] += normalOffsets[i];
    }
    return baked.frames[frame] = std::make_shared<Mesh>(std::move(data));
}

REGISTER_ASSET(MeshAnimation)

}  // namespace Quillory
