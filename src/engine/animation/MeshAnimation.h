#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/render/Mesh.h"

namespace Quillory {

/// The clips of a skinned model, baked into one mesh a frame; shared by all its players.
class MeshAnimation {
public:
    static constexpr std::string_view kAssetKind = "meshanim";

    struct Clip {
        /// Name, length, loop and events; no tracks.
        std::shared_ptr<const AnimationClip> timing;
        /// The frames lie evenly from its start to its end, both included.
        size_t firstFrame = 0, frames = 0;

        size_t FrameAt(double time) const;
    };

    struct NamedClip {
        std::string name;
        std::shared_ptr<const AnimationClip> clip;
    };

    /// Throws `Error` with the reason.
    explicit MeshAnimation(const AssetSource& source);
    /// The stored form, with one part for each skinned renderer of the model, in the space of the model's object. The
    /// model is moved for it and put back. Throws `Error`.
    static std::string Bake(SceneObject& model, std::span<const NamedClip> clips, float framesASecond);

    const std::vector<Clip>& Clips() const { return mClips; }
    size_t PartCount() const { return mParts.size(); }
    /// That of the skinned renderer's object.
    const std::string& PartName(size_t part) const { return mParts[part].name; }
    /// Made when it is first asked for.
    const std::shared_ptr<Mesh>& Frame(size_t part, size_t frame) const;

private:
    struct Part {
        std::string name;
        /// Without bones.
        MeshData rest;
        /// Two a frame: how far the vertices are from their rest, and how far the normals.
        std::vector<BlendShape> shapes;
        mutable std::vector<std::shared_ptr<Mesh>> frames;
    };

    std::vector<Clip> mClips;
    std::vector<Part> mParts;
};

}  // namespace Quillory
