#include "../Converter.h"
#include "../models/NestedModels.h"
#include "engine/content/ObjectTemplate.h"
#include "engine/render/materials/Material.h"

namespace Quillory {

/// Packs a JSON file, from which the game creates an object of one of its own classes.
void ConvertRecord(const Source& source, std::string bytes, BundleDraft& bundle) {
    CollectPaths(ParseJson(bytes), bundle.references);
    bundle.Add(source, "data", std::move(bytes));
}

void ConvertMaterial(const Source& source, std::string bytes, BundleDraft& bundle) {
    CollectPaths(ParseJson(bytes), bundle.references);
    bundle.Add(source, Material::kAssetKind, std::move(bytes));
}

/// Converts a behaviour tree. Doesn't check the classes of its nodes, because only the game knows them.
void ConvertTree(const Source& source, std::string bytes, BundleDraft& bundle) {
    CollectPaths(ParseJson(bytes), bundle.references);
    bundle.Add(source, "tree", std::move(bytes));
}

void ConvertTemplate(const Source& source, std::string bytes, BundleDraft& bundle) {
    Json json = ParseJson(bytes);
    if (NestModels(json, *bundle.loader)) bytes = json.Print();
    CollectPaths(json, bundle.references);
    bundle.Add(source, ObjectTemplate::kAssetKind, std::move(bytes));
}

void ConvertShaderVariants(const Source& source, std::string bytes, BundleDraft& bundle) {
    ParseJson(bytes);
    bundle.writer.Add(source.Title(), "data", std::move(bytes));
}

REGISTER_CONVERTER(Asset, ".asset", TargetBundle::Folder, ConvertRecord)
REGISTER_CONVERTER(Tree, ".tree", TargetBundle::Folder, ConvertTree)
REGISTER_CONVERTER(Material, ".mat", TargetBundle::Own, ConvertMaterial)
REGISTER_CONVERTER(Template, ".prefab", TargetBundle::Own, ConvertTemplate, true)
REGISTER_CONVERTER(ShaderVariants, ".shadervariants", TargetBundle::Shaders, ConvertShaderVariants)

}  // namespace Quillory
