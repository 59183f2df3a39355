#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/render/Mesh.h"

namespace Quillory {

/// The clips of a skinned model, baked into one mesh per frame. Shared by all objects that play them.
class MeshAnimation {
public:
    static constexpr std::string_view kAssetKind = "meshanim";

    struct Clip {
        /// Contains the name, length, loop flag and events, but no tracks.
        std::shared_ptr<const AnimationClip> timing;
        /// The frames are evenly spaced. The first one is at the start of the clip, the last one at its end.
        size_t firstFrame = 0, frames = 0;

        size_t FrameAt(double time) const;
    };

    struct NamedClip {
        std::string name;
        std::shared_ptr<const AnimationClip> clip;
    };

    /// Throws `Error` if the source is malformed.
    explicit MeshAnimation(const AssetSource& source);
    /// Bakes the clips and returns the content of the asset file: one part per skinned renderer, in the local space of
    /// `model`. Changes the model's pose while baking, and restores it afterwards. Throws `Error` if the model or the
    /// clips can't be baked.
    static std::string Bake(SceneObject& model, std::span<const NamedClip> clips, float framesASecond);

    const std::vector<Clip>& Clips() const { return mClips; }
    /// Returns null for an unknown name.
    const Clip* FindClip(std::string_view name) const;
    size_t PartCount() const { return mParts.size(); }
    /// Returns the name of the object whose skinned renderer was baked into this part.
    const std::string& PartName(size_t part) const { return mParts[part].name; }
    /// Returns the mesh of a frame. The mesh is created on the first call.
    const std::shared_ptr<Mesh>& Frame(size_t part, size_t frame) const;

private:
    struct Part {
        std::string name;
        /// The mesh in its rest pose, without bones.
        MeshData rest;
        /// Two per frame: the shape 2 * frame contains the vertices' offsets from `rest`, the next one those of the
        /// normals. Both are in `deltaVertices`.
        std::vector<BlendShape> shapes;
        mutable std::vector<std::shared_ptr<Mesh>> frames;
    };

    std::vector<Clip> mClips;
    std::vector<Part> mParts;
};

}  // namespace Quillory
