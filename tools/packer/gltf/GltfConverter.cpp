/*
 * Turns a glTF file into a model template plus the meshes, materials, textures and clips that it
 * uses. `ConvertGltf` parses the file, and `GltfWriter::Write` does the rest: it gives the nodes
 * of the scene their paths, adds the clips, and then walks the nodes again to build their objects.
 * Meshes, materials and textures are added during that second walk, when first needed, and are
 * remembered by index for later uses. The paths must exist before the other steps, because tracks
 * and bones refer to nodes by path.
 */
#include <stb_image.h>
#include <stb_image_write.h>

#include "../models/ModelOutput.h"
#include "GltfFile.h"
#include "GltfMesh.h"
#include "core/strings/StringFunctions.h"
#include "engine/render/Mesh.h"
#include "engine/render/materials/Material.h"
#include "engine/render/materials/Texture.h"

namespace Quillory {

namespace {

/// Returns a valid and unused name for one part of a path. Uses `wanted`, or `fallback` if `wanted` is empty, and
/// appends a number if that name is in `usedNames`. Adds the result to `usedNames`.
std::string UnusedName(std::string wanted, const std::string& fallback, std::set<std::string>& usedNames) {
    // The parameter is unsigned so that the bytes of UTF-8 letters, which can be negative as a
    // plain `char`, don't count as control characters.
    std::ranges::replace_if(
        wanted, [](unsigned char c) { return c < ' ' || c == '/' || c == '\\'; }, '_');
    if (wanted.empty() || wanted == "." || wanted == "..") wanted = fallback;
    std::string name = wanted;
    // Names are compared in lower case, so "Arm" and "arm" clash. Counting starts at the size of
    // the set: with "arm" and "leg" in use, another "Arm" becomes "Arm_2".
    for (size_t number = usedNames.size(); !usedNames.insert(LowerCase(name)).second; ++number)
        name = Format("{0}_{1}", wanted, number);
    return name;
}

// Narrows numbers of the file to floats. `defaults` has two roles: it is the result for an empty
// list, and its size is the size that any other list must have.
std::vector<float> CheckedFloats(const std::vector<double>& numbers, std::vector<float> defaults) {
    if (numbers.empty()) return defaults;
    // Comparisons with NaN are false, so this rejects NaN as well as infinity.
    const bool inRange = std::ranges::all_of(numbers, [](double number) { return std::abs(number) < 1e9; });
    if (numbers.size() != defaults.size() || !inRange)
        throw Error("a vector has the wrong size or a number out of range");
    return {numbers.begin(), numbers.end()};
}

/// Converts a node to an object of a template. Mirrors the node in x, because glTF uses a different coordinate system.
Json::Members ObjectOfNode(const tinygltf::Node& node, const std::string& name) {
    const auto t = CheckedFloats(node.translation, {0, 0, 0}), r = CheckedFloats(node.rotation, {0, 0, 0, 1}),
               s = CheckedFloats(node.scale, {1, 1, 1});
    Vector3 position{t[0], t[1], t[2]}, scale{s[0], s[1], s[2]};
    Quaternion rotation = Quaternion{r[0], r[1], r[2], r[3]}.Normalized();
    // A matrix replaces the separate values. The column lengths give the scale, but they are never
    // negative, so a mirroring matrix gets its sign back on x. The rotation uses only columns 1
    // and 2, which that sign doesn't affect.
    if (!node.matrix.empty()) {
        Matrix4x4 matrix;
        std::ranges::copy(CheckedFloats(node.matrix, std::vector<float>(16)), matrix.m);
        position = matrix.Position();
        for (int axis = 0; axis < 3; ++axis) scale[axis] = matrix.Column(axis).Xyz().Length();
        if (matrix.Mirrors()) scale.x = -scale.x;
        rotation = Quaternion::LookRotation(matrix.Column(2).Xyz(), matrix.Column(1).Xyz());
    }
    // Mirroring in x negates the x of the position and the y and z parts of the rotation, while
    // the scale stays. A node at (2, 3, 4) ends up at (-2, 3, 4).
    Json::Members object = PlacedObject(name, Scale(position, {-1, 1, 1}),
                                        Quaternion{rotation.x, -rotation.y, -rotation.z, rotation.w}.EulerAngles());
    object.emplace_back("scale", ShortJson(scale));
    return object;
}

/// Converts a PNG or JPEG image to a texture for a bundle.
std::string TextureOfPicture(std::string_view picture) {
    const auto* bytes = reinterpret_cast<const stbi_uc*>(picture.data());
    // stb_image also reads other formats, so the signature is checked first.
    // `stbi_info_from_memory` reads just the dimensions, which lets an image that is too large
    // fail before its pixels are decoded.
    const bool isSupported = picture.starts_with("\x89PNG") || picture.starts_with("\xFF\xD8");
    int width = 0, height = 0, channels = 0;
    if (!isSupported || !stbi_info_from_memory(bytes, int(picture.size()), &width, &height, &channels)) {
        throw Error("an image is neither PNG nor JPEG");
    }
    if (uint32_t(std::max(width, height)) > Texture::kMaxSide) throw Error("an image is too large");
    const std::unique_ptr<stbi_uc, void (*)(void*)> pixels(
        stbi_load_from_memory(bytes, int(picture.size()), &width, &height, &channels, 4), stbi_image_free);
    if (!pixels) throw Error("an image is invalid");
    const Texture::Header header{uint32_t(width), uint32_t(height)};
    std::string texture(reinterpret_cast<const char*>(&header), sizeof header);
    // Only a JPEG starts with 0xFF here. A PNG is stored as it is, while a JPEG is encoded again,
    // so that the header is followed by PNG data in both cases.
    if (picture[0] != '\xFF') return texture.append(picture);
    const auto append = [](void* to, void* data, int size) {
        static_cast<std::string*>(to)->append(static_cast<char*>(data), size);
    };
    stbi_write_png_to_func(append, &texture, width, height, 4, pixels.get(), 0);
    return texture;
}

/// Creates the assets of one glTF file, and adds them to a bundle.
class GltfWriter {
public:
    GltfWriter(const Source& source, const GltfFile& file, BundleDraft& bundle)
        : mSource(source), mFile(file), mBundle(bundle), mPaths(file->nodes.size()) {}

    void Write();

private:
    void NameNodes(const std::vector<int>& nodes, const std::string& parent, int depth);
    const std::string& PathOf(int node) const;
    Json::List ObjectsOf(const std::vector<int>& nodes);
    void AddRenderer(const tinygltf::Node& node, Json::Members& object);
    const std::string& MaterialPath(int material);
    /// Adds the texture if necessary, and returns its name in the bundle.
    const std::string& TextureEntry(int texture);
    Json TrackOf(const tinygltf::AnimationSampler& sampler, const std::string& property) const;
    std::string AddClip(const tinygltf::Animation& animation);
    std::string AssetName(const std::string& wanted, const std::string& fallback);

    const Source& mSource;
    const GltfFile& mFile;
    BundleDraft& mBundle;
    /// Paths of the nodes in the template; empty for nodes outside the scene.
    std::vector<std::string> mPaths;
    // Shared by all kinds of assets, so a mesh and a material can't get the same name either.
    std::set<std::string> mAssetNames;
    /// Paths of the meshes that were added, by the indices of the mesh and its skin.
    std::map<std::pair<int, int>, std::string> mMeshes;
    /// `mMaterials` has the paths of the added materials by material index, `mTextures` the names of the added textures
    /// by image index.
    std::map<int, std::string> mMaterials, mTextures;
};

void GltfWriter::Write() {
    const std::vector<int>& roots = GltfFile::At(mFile->scenes, std::max(mFile->defaultScene, 0), "scene").nodes;
    NameNodes(roots, "", 0);
    // Name the clips first: authors refer to clips by name, so a clip should keep its name if another asset has the
    // same one.
    Json::List clips;
    for (const tinygltf::Animation& animation : mFile->animations) clips.emplace_back(AddClip(animation));
    Json::Members root = PlacedObject(mSource.Title());
    if (!clips.empty()) {
        root.emplace_back("Animation", Json::Members{{"clips", std::move(clips)}, {"playAutomatically", false}});
    }
    // This also adds the meshes, materials and textures to the bundle, so the template that refers
    // to them comes last.
    root.emplace_back("children", ObjectsOf(roots));
    AddModelTemplate(mSource, std::move(root), mBundle);
}

// Reduces a name to letters, digits, "-" and "_", and makes it unique within the model: "Wood
// (dark)" becomes "Wood__dark_". The cut to 100 bytes comes before a number is appended, so a
// result can be slightly longer.
std::string GltfWriter::AssetName(const std::string& wanted, const std::string& fallback) {
    const auto plain = [](unsigned char c) { return std::isalnum(c) || c == '-' ? char(c) : '_'; };
    std::string name = wanted.substr(0, 100);
    std::ranges::transform(name, name.begin(), plain);
    return UnusedName(name, fallback, mAssetNames);
}

// Fills `mPaths` from the roots down, with paths like "Hips/Spine". Names have to be unique only
// among siblings, so each call has its own set.
void GltfWriter::NameNodes(const std::vector<int>& nodes, const std::string& parent, int depth) {
    constexpr int kMaxDepth = 64;
    if (depth > kMaxDepth) throw Error("the nodes are nested too deeply");
    std::set<std::string> siblings;
    for (const int index : nodes) {
        const tinygltf::Node& node = GltfFile::At(mFile->nodes, index, "node");
        // A path that is already set means a second visit. Paths are stored before the children
        // are visited, so a cycle is found here too.
        if (!mPaths[index].empty()) throw Error(Format("node {0} has two parents or contains itself", index));
        mPaths[index] = parent + UnusedName(node.name, Format("Node{0}", index), siblings);
        NameNodes(node.children, mPaths[index] + "/", depth + 1);
    }
}

const std::string& GltfWriter::PathOf(int node) const {
    const std::string& path = GltfFile::At(mPaths, node, "node");
    if (path.empty()) throw Error(Format("node {0} is not in the scene", node));
    return path;
}

// Relies on an earlier call of `NameNodes` for the same nodes: it has checked the indices and the
// depth and ruled out cycles, so this recursion doesn't.
Json::List GltfWriter::ObjectsOf(const std::vector<int>& nodes) {
    Json::List objects;
    for (const int index : nodes) {
        const tinygltf::Node& node = mFile->nodes[index];
        // The path of a root has no slash. `rfind` then returns `npos`, and adding 1 wraps to 0,
        // which keeps the whole path.
        Json::Members object = ObjectOfNode(node, mPaths[index].substr(mPaths[index].rfind('/') + 1));
        if (node.mesh >= 0) AddRenderer(node, object);
        object.emplace_back("children", ObjectsOf(node.children));
        objects.emplace_back(std::move(object));
    }
    return objects;
}

void GltfWriter::AddRenderer(const tinygltf::Node& node, Json::Members& object) {
    const tinygltf::Mesh& mesh = GltfFile::At(mFile->meshes, node.mesh, "mesh");
    // The skin is part of the key because `ReadGltfMesh` stores its bind poses in the mesh.
    std::string& path = mMeshes[{node.mesh, node.skin}];
    if (path.empty()) {
        path = AddModelAsset(mSource, AssetName(mesh.name, "Mesh"), Mesh::kAssetKind,
                             ReadGltfMesh(mFile, node.mesh, node.skin).Write(), mBundle);
    }
    // From here on, `ReadGltfMesh` has accepted this mesh and skin. It throws if the mesh has no
    // primitives, if the skin doesn't exist, or if the primitives differ in their number of
    // targets. So the first primitive can speak for all of them, and the skin is accessed without
    // another check.
    Json::List materials, bones, weights;
    for (const tinygltf::Primitive& primitive : mesh.primitives)
        materials.emplace_back(MaterialPath(primitive.material));
    Json::Members fields{{"mesh", path}, {"materials", std::move(materials)}};
    // Only a mesh with bones or blend shapes needs a `SkinnedMeshRenderer`.
    const size_t targets = mesh.primitives.front().targets.size();
    if (node.skin < 0 && targets == 0) return void(object.emplace_back("MeshRenderer", std::move(fields)));

    for (const int joint : node.skin < 0 ? std::vector<int>() : mFile->skins[node.skin].joints)
        bones.emplace_back(PathOf(joint));
    // Weights of the node override those of the mesh, and without either, all are 0. A weight of
    // 0.25 is written as 25.
    for (const float weight :
         CheckedFloats(node.weights.empty() ? mesh.weights : node.weights, std::vector<float>(targets))) {
        weights.push_back(ShortJson(weight * 100));
    }
    fields.emplace_back("bones", std::move(bones));
    fields.emplace_back("blendShapeWeights", std::move(weights));
    object.emplace_back("SkinnedMeshRenderer", std::move(fields));
}

// A negative index stands for a primitive without a material. It gets a default one, which is
// cached under that index like any other.
const std::string& GltfWriter::MaterialPath(int index) {
    // Values of the blend mode in materials.
    constexpr float kSourceAlpha = 5, kOneLessSourceAlpha = 10;
    std::string& path = mMaterials[index];
    if (!path.empty()) return path;
    const tinygltf::Material source =
        index < 0 ? tinygltf::Material() : GltfFile::At(mFile->materials, index, "material");
    const std::vector<float> color = CheckedFloats(source.pbrMetallicRoughness.baseColorFactor, {1, 1, 1, 1});
    // The square root approximates the conversion from linear to sRGB: 0.25 becomes 0.5. Alpha
    // isn't a colour and is only clamped.
    const auto toGamma = [&](int channel) { return std::sqrt(Clamp01(color[channel])); };
    MaterialFile file{.name = AssetName(source.name, "Material"),
                      .shader = source.extensions.contains("KHR_materials_unlit") ? "Quillory/Unlit" : "Quillory/Lit",
                      .colors = {{"_Color", {toGamma(0), toGamma(1), toGamma(2), Clamp01(color[3])}}}};
    if (const int texture = source.pbrMetallicRoughness.baseColorTexture.index; texture >= 0) {
        file.ownTextures["_MainTex"] = TextureEntry(texture);
    }
    if (source.alphaMode == "MASK") {
        file.keywords = {"_ALPHATEST_ON"};
        file.floats = {{"_Cutoff", float(std::clamp(source.alphaCutoff, 0.0, 1.0))}};
        file.renderQueue = 2450;
    } else if (source.alphaMode == "BLEND") {
        file.floats = {{"_SrcBlend", kSourceAlpha}, {"_DstBlend", kOneLessSourceAlpha}, {"_ZWrite", 0}};
        file.renderQueue = 3000;
    }
    // This has to follow the alpha modes, because they assign all of `floats` and would drop the
    // entry.
    if (source.doubleSided) file.floats["_Cull"] = 0;
    return path = AddModelAsset(mSource, file.name, Material::kAssetKind, PrintRecord(file), mBundle);
}

const std::string& GltfWriter::TextureEntry(int texture) {
    const int image = GltfFile::At(mFile->textures, texture, "texture").source;
    // Textures that use the same image share one asset.
    std::string& entry = mTextures[image];
    if (!entry.empty()) return entry;
    std::string bytes = TextureOfPicture(mFile.Picture(image));
    AddModelAsset(mSource, AssetName(mFile->images[image].name, "Picture"), Texture::kAssetKind, std::move(bytes),
                  mBundle);
    // The entry is the last path in the bundle, so it must be read before anything else is added.
    return entry = mBundle.built.assetPaths.back();
}

Json GltfWriter::TrackOf(const tinygltf::AnimationSampler& sampler, const std::string& property) const {
    // Mirror the values in x, like `ObjectOfNode`.
    const std::vector<float> mirror = property == "rotation"   ? std::vector<float>{1, -1, -1, 1}
                                      : property == "position" ? std::vector<float>{-1, 1, 1}
                                                               : std::vector<float>{1, 1, 1};
    const size_t width = mirror.size(), perKey = sampler.interpolation == "CUBICSPLINE" ? 3 : 1;
    const std::vector<float> times = mFile.Numbers(sampler.input, 1),
                             values = mFile.Numbers(sampler.output, int(width));
    if (times.empty() || values.size() != times.size() * perKey * width)
        throw Error("a clip has different numbers of times and values");
    const auto value = [&](size_t index) {
        Json::List numbers;
        for (size_t n = 0; n < width; ++n) numbers.push_back(ShortJson(values[index * width + n] * mirror[n]));
        return Json(std::move(numbers));
    };
    Json::List keys;
    // A cubic key is written with its value before the tangents: key 1 becomes its time and then
    // elements 4, 3 and 5. The tangents are mirrored like the value.
    for (size_t i = 0; i < times.size(); ++i) {
        // In the file, each key consists of the incoming tangent, the value and the outgoing tangent.
        if (perKey == 3)
            keys.emplace_back(Json::List{ShortJson(times[i]), value(3 * i + 1), value(3 * i), value(3 * i + 2)});
        else keys.emplace_back(Json::List{ShortJson(times[i]), value(i)});
    }
    return Json::Members{{"ease", std::string(sampler.interpolation == "STEP" ? "step" : "linear")},
                         {"keys", std::move(keys)}};
}

std::string GltfWriter::AddClip(const tinygltf::Animation& animation) {
    std::map<std::string, Json::Members> objects;
    for (const tinygltf::AnimationChannel& channel : animation.channels) {
        const std::string property = channel.target_path == "translation" ? "position" : channel.target_path;
        // Other channels, such as those for blend shape weights, are skipped before their node and
        // sampler are looked up.
        if (property != "position" && property != "rotation" && property != "scale") continue;
        objects[PathOf(channel.target_node)].emplace_back(
            property, TrackOf(GltfFile::At(animation.samplers, channel.sampler, "sampler"), property));
    }
    const std::string name = AssetName(animation.name, "Clip");
    // glTF can't mark a clip as looping. By convention, the names of such clips end in "loop".
    const bool loops = LowerCase(name).ends_with("loop");
    return AddModelClip(mSource, name,
                        Json::Members{{"loop", loops}, {"tracks", Json::Members(objects.begin(), objects.end())}},
                        mBundle);
}

}  // namespace

void ConvertGltf(const Source& source, std::string bytes, BundleDraft& bundle) {
    const GltfFile file(bytes, source.path, *bundle.loader);
    GltfWriter(source, file, bundle).Write();
}

// `GltfFile` reads buffers and JPEG images itself when a glTF file refers to them, so their
// extensions are registered below with `ConvertToNothing`.
REGISTER_CONVERTER(Gltf, ".gltf", TargetBundle::Own, ConvertGltf)
REGISTER_CONVERTER(BinaryGltf, ".glb", TargetBundle::Own, ConvertGltf)
REGISTER_CONVERTER(GltfBuffer, ".bin", TargetBundle::Folder, ConvertToNothing)
REGISTER_CONVERTER(GltfJpg, ".jpg", TargetBundle::Folder, ConvertToNothing)
REGISTER_CONVERTER(GltfJpeg, ".jpeg", TargetBundle::Folder, ConvertToNothing)

}  // namespace Quillory
