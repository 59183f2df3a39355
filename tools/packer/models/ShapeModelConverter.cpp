/*
 * Converts a `.model` file into a material, animation clips, meshes and a template that connects
 * them. ConvertShapeModel reads the complete model first and then hands it to a ShapeModelWriter,
 * which only refers to it. Write collects the template's root and its children in mRoot and
 * mChildren while the other methods add assets to the bundle. The template itself is added last,
 * when both are complete. Shapes are grouped into batches, and each batch gets one mesh and one
 * renderer for each level of detail at which any of its shapes remains.
 */
#include <algorithm>

#include "../ContentLoader.h"
#include "AmbientOcclusion.h"
#include "ModelClips.h"
#include "ModelOutput.h"
#include "ShapeColliders.h"
#include "ShapeMesh.h"
#include "engine/animation/AnimationClip.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "engine/render/Mesh.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

namespace {

/// Creates the assets of one model.
class ShapeModelWriter {
public:
    ShapeModelWriter(const Source& source, const ShapeModel& model, BundleDraft& bundle)
        : mSource(source),
          mModel(model),
          mBundle(bundle),
          mOcclusion(model.shapes, model.shadeReach, model.shadeFloor) {}

    void Write();

private:
    /// Shapes that are drawn by the same renderer.
    struct Batch {
        std::string name;
        bool shadows = true;
        std::vector<const ModelShape*> shapes;
    };

    std::string AddMaterial();
    void AddClips();
    /// Divides the shapes by piece. If a piece has cells, also divides it by the cells of a horizontal grid.
    std::vector<Batch> Batches() const;
    MeshData MeshOf(const Batch& batch, int level);
    /// Adds a renderer for each batch and level of detail.
    void AddRenderers(const std::string& material);
    /// Returns the objects of the bones and colliders that are attached to a bone, or to the root if `bone` is -1.
    Json::List ChildrenOf(int bone) const;
    bool IsSkinned() const;

    // The source, the model and the bundle must outlive the writer.
    const Source& mSource;
    const ShapeModel& mModel;
    BundleDraft& mBundle;
    const AmbientOcclusion mOcclusion;
    Json::Members mRoot;
    Json::List mChildren;
    // Total for all batches and levels, not for a single mesh.
    size_t mVertices = 0;
};

void ShapeModelWriter::Write() {
    // AddRenderers also needs this, because it starts the bounds with the first shape.
    if (mModel.shapes.empty()) throw Error("the model has no shape");
    mRoot = PlacedObject(mSource.Title());
    // Must precede AddRenderers, which appends to this list. The assignment would otherwise
    // discard the renderers.
    mChildren = ChildrenOf(-1);
    AddRenderers(AddMaterial());
    AddClips();
    // mChildren is moved away here, so nothing may add a child after this.
    mRoot.emplace_back("children", std::move(mChildren));
    AddModelTemplate(mSource, std::move(mRoot), mBundle);
}

std::string ShapeModelWriter::AddMaterial() {
    MaterialFile file{.name = mSource.Title(), .shader = "Quillory/Lit", .colors = {{"_TeamColor", mModel.team}}};
    if (mModel.rim) file.keywords.push_back("_RIM");
    if (mModel.outline) file.keywords.push_back("_OUTLINE");
    return AddModelAsset(mSource, "Material", Material::kAssetKind, PrintRecord(file), mBundle);
}

void ShapeModelWriter::AddClips() {
    Json::List played;
    for (const ShapeModel::Clip& clip : mModel.clips) {
        if (mBundle.Wants(AnimationClip::kAssetKind))
            AddModelClip(mSource, clip.name, WriteClip(clip, mModel), mBundle);
        // Listed even if this bundle doesn't want the clips themselves, so the template doesn't
        // depend on which assets are wanted.
        if (clip.plays) played.emplace_back(ModelAssetPath(mSource, clip.name));
    }
    if (!played.empty()) mRoot.emplace_back("Animation", Json::Members{{"clips", std::move(played)}});
}

bool ShapeModelWriter::IsSkinned() const {
    // One attached shape is enough to make all renderers of the model skinned. Bones without
    // shapes don't count, but hidden shapes with a bone do.
    return std::ranges::any_of(mModel.shapes, [](const ModelShape& shape) { return shape.bone >= 0; });
}

std::vector<ShapeModelWriter::Batch> ShapeModelWriter::Batches() const {
    // The map's order makes the result repeatable: pieces in the order of the file, then cells by
    // x and z.
    std::map<std::tuple<size_t, int, int>, Batch> cells;
    for (const ModelShape& shape : mModel.shapes) {
        // Hidden shapes only matter for colliders and bounds.
        if (shape.dropLevel == 0) continue;
        const ShapeModel::Piece& piece = mModel.pieces[shape.piece];
        const Vector3 cell = piece.cell > 0 ? shape.toModel.Position() / piece.cell : Vector3();
        // A shape belongs entirely to the cell that contains its position, even if it extends
        // beyond it. With cells of size 10, a shape at x 14 and z -3 is in cell 1, 0.
        const int x = RoundToInt(cell.x), z = RoundToInt(cell.z);
        Batch& batch = cells[{shape.piece, x, z}];
        // An empty list means that the map has just created the entry, which still needs its name
        // and shadow setting.
        if (batch.shapes.empty()) {
            batch = {piece.cell > 0 ? Format("{0}_{1}_{2}", piece.name, x, z) : piece.name, piece.shadows};
        }
        batch.shapes.push_back(&shape);
    }
    std::vector<Batch> batches;
    for (auto& [cell, batch] : cells) batches.push_back(std::move(batch));
    return batches;
}

MeshData ShapeModelWriter::MeshOf(const Batch& batch, int level) {
    constexpr size_t kMaxVertices = 2000000;
    const bool skinned = IsSkinned();
    MeshData mesh;
    for (const ModelShape* shape : batch.shapes) {
        if (level >= shape->dropLevel) continue;
        const size_t first = mesh.vertices.size();
        // Changes apply to a copy, because the model is constant and the same shape is drawn again
        // at other levels.
        ModelShape drawn = *shape;
        // A tile needs interior vertices only if neighbouring shapes can darken them.
        if (drawn.kind == ModelShape::Kind::Tile && !mOcclusion.HasNeighbours(*shape)) drawn.segments = 1;
        AppendShape(drawn, level, mesh);
        if ((mVertices += mesh.vertices.size() - first) > kMaxVertices) throw Error("the model has too many vertices");
        mOcclusion.Apply(*shape, mesh, first);
        // In the mesh, bone 0 is the model's root. Shapes without a bone are attached to it.
        if (skinned) mesh.boneWeights.resize(mesh.vertices.size(), {.bones = {uint16_t(shape->bone + 1)}});
    }
    if (skinned) {
        // The order must match the list of bones in AddRenderers: the root, then all bones,
        // including nodes. Moving by the negative position is enough to undo a bone's placement,
        // because bones have no rotation at rest.
        mesh.bindPoses.emplace_back();
        for (const auto& bone : mModel.bones)
            mesh.bindPoses.push_back(Matrix4x4::TRS(-bone.position, {}, Vector3::One()));
    }
    if (const char* fault = mesh.Fault()) throw Error(fault);
    return mesh;
}

void ShapeModelWriter::AddRenderers(const std::string& material) {
    const std::vector<Batch> batches = Batches();
    const bool skinned = IsSkinned(), detailed = mModel.levels.size() > 1;
    // "." is the root, to which bone index 0 in the meshes refers.
    Json::List bones{Json(std::string("."))}, levels;
    for (size_t bone = 0; bone < mModel.bones.size(); ++bone) bones.emplace_back(mModel.PathOf(int(bone)));

    for (size_t level = 0; level < mModel.levels.size(); ++level) {
        Json::List names;
        for (const Batch& batch : batches) {
            // Skips batches whose shapes have all been dropped at this level, as their mesh would
            // be empty.
            if (std::ranges::none_of(batch.shapes, [&](auto* shape) { return shape->dropLevel > int(level); }))
                continue;
            const std::string name = level > 0 ? Format("{0}_LOD{1}", batch.name, level) : batch.name;
            if (mModel.FindBone(name) >= 0) throw Error("a bone and a piece are both called " + name);
            if (mBundle.Wants(Mesh::kAssetKind)) {
                // Building the mesh is the expensive part, so it only happens if the bundle wants
                // meshes. The renderer below refers to its path in either case.
                AddModelAsset(mSource, name, Mesh::kAssetKind, MeshOf(batch, int(level)).Write(), mBundle);
            }
            Json::Members fields{{"mesh", ModelAssetPath(mSource, name)}, {"materials", Json::List{Json(material)}}};
            if (!batch.shadows) fields.emplace_back("shadowCastingMode", std::string("off"));
            if (skinned) fields.emplace_back("bones", bones);
            const char* type = skinned ? "SkinnedMeshRenderer" : "MeshRenderer";
            // A single plain mesh needs no object of its own. With several levels, the renderers
            // must be children, because the LODGroup refers to them by name.
            if (batches.size() == 1 && !skinned && !detailed) mRoot.emplace_back(type, std::move(fields));
            else mChildren.emplace_back(Json::Members{{"name", name}, {type, std::move(fields)}});
            names.emplace_back(name);
        }
        levels.emplace_back(
            Json::Members{{"height", ShortJson(mModel.levels[level])}, {"renderers", std::move(names)}});
    }
    if (!detailed) return;
    // Store the size. Otherwise, the game would measure it in the first frame, in which a model that grows as it
    // appears is still tiny.
    Bounds all = mModel.shapes.front().GetBounds();
    for (const ModelShape& shape : mModel.shapes) all.Encapsulate(shape.GetBounds());
    const Vector3 size = all.Size();
    mRoot.emplace_back("LODGroup", Json::Members{{"levels", std::move(levels)},
                                                 {"center", ShortJson(all.center)},
                                                 {"size", ShortJson(std::max({size.x, size.y, size.z}))}});
}

Json::List ShapeModelWriter::ChildrenOf(int bone) const {
    Json::List children, colliders;
    // Parents come before their children, so the search can start after the bone itself. For the
    // root, -1, it starts at 0.
    for (int child = bone + 1; child < int(mModel.bones.size()); ++child) {
        const ShapeModel::Bone& own = mModel.bones[child];
        if (own.parent != bone) continue;
        Json::Members object = PlacedObject(own.name, mModel.LocalPosition(child), own.angles);
        object.emplace_back("children", ChildrenOf(child));
        children.emplace_back(std::move(object));
    }
    for (const ModelShape& shape : mModel.shapes) {
        // The drop level is ignored on purpose of the data model: a hidden shape can still be
        // solid.
        if (shape.bone != bone || shape.colliderLayer.empty()) continue;
        // Shapes are placed relative to the model, but the colliders become children of the bone,
        // so its position is passed along.
        AppendColliders(shape, bone < 0 ? Vector3() : mModel.bones[bone].position, colliders);
    }
    if (!colliders.empty()) {
        children.emplace_back(Json::Members{{"name", std::string("Colliders")}, {"children", std::move(colliders)}});
    }
    return children;
}

}  // namespace

void ConvertShapeModel(const Source& source, std::string bytes, BundleDraft& bundle) {
    // The function is called for each file that the model includes or uses, once per path.
    const ShapeModel model =
        ShapeModel::Read(bytes, [&](const std::string& path) { return bundle.loader->Read(path); });
    ShapeModelWriter(source, model, bundle).Write();
}

REGISTER_CONVERTER(ShapeModel, ".model", TargetBundle::Own, ConvertShapeModel)
REGISTER_CONVERTER(ShapeLibrary, ".shapes", TargetBundle::Folder, ConvertToNothing)

}  // namespace Quillory
