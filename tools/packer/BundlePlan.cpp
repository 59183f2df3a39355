#include "BundlePlan.h"

#include "Converter.h"
#include "OutputFolder.h"
#include "assets/AssetPackRules.h"
#include "assets/BundleVariants.h"
#include "assets/Bundles.h"
#include "assets/Utility.h"
#include "assets/update/VersionData.h"
#include "core/managers/AppParams.h"
#include "core/strings/StringFunctions.h"
#include "engine/base/Error.h"
#include "engine/files/Folders.h"
#include "engine/text/FontFile.h"
#include "engine/text/InstalledFonts.h"

namespace Quillory {

namespace {

constexpr const char* kVariants[] = {Bundles::TEXTURE_VARIANT_HIGH, Bundles::TEXTURE_VARIANT_LOW, Bundles::VARIANT_HIGH,
                                     Bundles::VARIANT_LOW};

}  // namespace

BundlePlan::BundlePlan(const std::map<std::string, Source>& sources, bool usesPacks)
    : mSources(sources), mUsesPacks(usesPacks) {
    // The game loads the bundle of shaders first, so it must exist even if it is empty.
    bundles[Bundles::BUNDLENAME_SHADER];
    for (const char* name : {InstalledFonts::kRegular, InstalledFonts::kBold, InstalledFonts::kFallback})
        PlanInstalledFont(name);
    std::string errors;
    for (const auto& [path, source] : sources) {
        try {
            if (source.extension == ".font") PlanInstalledFonts(source);
            if (!PlanPlainFile(source) && !BelongsToModel(source)) bundles[BundleOf(source)].push_back(&source);
        } catch (const Error& error) {
            errors += source.file + ": " + error.what() + "\n";
        }
    }
    if (!errors.empty()) throw Error(errors);
    RenameConflictingVariants();
}

/// Variants of an asset, such as "Icons.hightexture.png", have bundles of their own. Renames such a bundle if there is
/// also a bundle for a folder with the same name ("Icons"). Otherwise, the game would load the variant instead of the
/// folder's bundle.
void BundlePlan::RenameConflictingVariants() {
    std::vector<std::string> withVariant;
    for (const auto& [name, sources] : bundles) {
        if (BundleVariants::HasVariant(name)) withVariant.push_back(name);
    }
    for (const std::string& name : withVariant) {
        const Source& variant = *bundles[name].front();
        const std::string base = BundleVariants::BaseName(name);
        const auto plain = bundles.find(base + ".vessand");
        const auto isOther = [&](const Source* source) { return source->relativePath != variant.relativePath; };
        if (plain == bundles.end() || std::ranges::none_of(plain->second, isOther)) continue;
        const std::string separateName = base + ".variants.vessand";
        if (Converter::Of(variant.extension)->target >= TargetBundle::Scene || bundles.contains(separateName)) {
            throw Error(variant.file + ": this variant would hide the bundle " + plain->first);
        }
        auto moved = bundles.extract(name);
        moved.key() = separateName + "." + variant.variant;
        bundles.insert(std::move(moved));
    }
}

void BundlePlan::PlanInstalledFont(const std::string& name) {
    const std::string file = InstalledFonts::PathInSystem(name);
    if (file.empty()) throw Error("the font " + name + " is not installed");
    installedFonts[file] = InstalledFonts::PathInGame(name);
}

void BundlePlan::PlanInstalledFonts(const Source& font) {
    const FontFile record = FontFile::Read(ReadFileOrThrow(font.file));
    for (const std::vector<std::string>& names : {record.files, record.bold}) {
        for (const std::string& name : names) {
            const auto isListedFile = [&](const auto& entry) {
                return entry.second.relativePath == name && &entry.second != &font;
            };
            if (InstalledFonts::IsName(name)) PlanInstalledFont(name);
            else if (std::ranges::none_of(mSources, isListedFile)) throw Error("the font file " + name + " is missing");
        }
    }
}

bool BundlePlan::PlanPlainFile(const Source& source) {
    if (source.path == "Version.xml") {
        if (!VersionData().Read(ReadFileOrThrow(source.file))) throw Error("this is not a valid version file");
        plainFiles[source.path] =
            Folders::StreamingAssets() + "/Version/" + Utility::GetPlatformName() + "/Version.xml";
    } else if (source.path.starts_with("StreamingAssets/")) {
        plainFiles[source.path] = Folders::ApplicationData() + "/" + source.path;
    } else if (source.path.starts_with("Resources/")) {
        plainFiles[source.path] = Folders::ApplicationData() + "/" + source.relativePath + ".txt";
    } else if (source.path == "AssetsPackRules.txt") {
        if (!mUsesPacks) return true;
        packRules = ReadFileOrThrow(source.file);
        // Remove carriage returns. Otherwise, they would become part of the last field of each line.
        std::erase(packRules, '\r');
        for (const AssetPackRule& rule : AssetPackRule::Parse(packRules)) {
            if (!rule.installTime) {
                throw Error("only packs that are installed with the game can be packed: " + rule.pack);
            }
            mPacks.Set(rule.prefix, nullptr);
        }
    } else {
        return false;
    }
    return true;
}

/// Returns whether a picture is only the texture of a model. Modelling programs write "Knight.gltf" and "Knight.png",
/// which would be two assets with the same path.
bool BundlePlan::BelongsToModel(const Source& source) const {
    const auto model = mSources.find(source.relativePath + ".gltf");
    return source.path == source.relativePath + ".png" && model != mSources.end() &&
           ReadFileOrThrow(model->second.file).find("\"" + source.Title() + ".png\"") != std::string::npos;
}

std::string BundlePlan::BundleOf(const Source& source) const {
    const Converter* converter = Converter::Of(source.extension);
    if (!converter) throw Error("files of this type cannot be packed; docs/content.md lists the types");
    const bool hasVariant = !source.variant.empty();
    if (hasVariant && std::find(std::begin(kVariants), std::end(kVariants), source.variant) == std::end(kVariants)) {
        throw Error("there is no variant " + source.variant + "; docs/content.md lists the variants");
    }
    const std::string withoutEnd = source.path.substr(0, source.path.rfind('.'));
    if (source.extension == ".atlas" && !mSources.contains(withoutEnd + ".png"))
        throw Error("the picture " + withoutEnd + ".png is missing");
    const bool alone = converter->target == TargetBundle::Own || hasVariant || mSources.contains(withoutEnd + ".atlas");

    std::string name = LowerCase(AppParams::ResBasePath + source.relativePath);
    if (converter->target == TargetBundle::Scene) name = Format(Bundles::BUNDLENAME_SCENE, LowerCase(source.Title()));
    else if (converter->target == TargetBundle::Shaders) name = Bundles::BUNDLENAME_SHADER;
    else name = (alone ? name : name.substr(0, name.rfind('/'))) + ".vessand";
    if (hasVariant) name += "." + source.variant;
    if (converter->target == TargetBundle::Scene && bundles.contains(name))
        throw Error("there is another scene with this name");
    return name;
}

std::string BundlePlan::FileOf(const std::string& bundle) {
    const AssetPackMap::Entry* pack = mPacks.Find(bundle);
    return pack ? Utility::realStreamingAssetPackPath() + AssetPackMap::NameInPack(*pack, bundle)
                : Utility::realStreamingAssetsPath() + bundle;
}

void BundlePlan::CheckPaths(const std::vector<BuiltBundle>& bundles) const {
    // Returns the source file of an asset for the error message.
    const auto fileOf = [&](const std::string& asset, const std::string& ownPath) {
        std::string model = asset;
        for (const auto& [path, source] : mSources) {
            if (source.AssetName() == asset && source.relativePath == ownPath) return source.file;
            // The names of a model's assets, such as its clips, start with the name of the model.
            const std::string start = LowerCase(AppParams::ResBasePath + source.relativePath);
            const Converter* converter = Converter::Of(source.extension);
            const bool belongsToModel = asset.starts_with(start + ".") || asset.starts_with(start + "/");
            if (belongsToModel && converter && converter->target == TargetBundle::Own) model = source.file;
        }
        return model;
    };
    std::map<std::string, std::pair<const BuiltBundle*, size_t>> owners;
    for (const BuiltBundle& bundle : bundles) {
        for (size_t i = 0; i < bundle.relativePaths.size(); ++i) {
            const std::string& path = bundle.relativePaths[i];
            // Ignore case, because the names of bundles and assets are converted to lower case.
            const auto [owner, isNew] = owners.try_emplace(LowerCase(path), &bundle, i);
            const auto& [first, place] = owner->second;
            // Variants of an asset have the same path on purpose.
            const bool areVariants =
                first != &bundle && BundleVariants::BaseName(first->name) == BundleVariants::BaseName(bundle.name);
            if (!isNew && !areVariants) {
                throw Error(Format("Two assets have the path {0}: {1} and {2}", path,
                                   fileOf(first->assetPaths[place], first->relativePaths[place]),
                                   fileOf(bundle.assetPaths[i], path)));
            }
        }
    }
}

std::map<std::string, std::string> BundlePlan::BundlesByAsset(const std::vector<BuiltBundle>& bundles) {
    std::map<std::string, std::string> bundlesByAsset;
    for (const BuiltBundle& bundle : bundles) {
        for (size_t i = 0; i < bundle.assetPaths.size(); ++i) {
            // Leave out templates. They are loaded when they are instantiated, and those that refer to each other would
            // form a cycle.
            const Converter* converter = Converter::Of(bundle.assetPaths[i].substr(bundle.assetPaths[i].rfind('.')));
            if (converter && !converter->isTemplate) bundlesByAsset[bundle.relativePaths[i]] = bundle.name;
        }
    }
    return bundlesByAsset;
}

}  // namespace Quillory
