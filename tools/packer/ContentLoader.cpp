#include "ContentLoader.h"

#include "Converter.h"
#include "OutputFolder.h"
#include "assets/bundle/AssetBundle.h"

namespace Quillory {

/// The assets made from one source file, in their own bundle.
struct ContentLoader::Converted {
    BuiltBundle built;
    std::shared_ptr<AssetBundle> bundle;
};

std::string ContentLoader::Read(const std::string& path) {
    const auto source = mSources.find(path);
    if (source == mSources.end()) throw Error("there is no file " + path);
    mFilesRead.insert(path);
    return ReadFileOrThrow(source->second.file);
}

std::shared_ptr<void> ContentLoader::Load(const std::string& path, const AssetClass& type) {
    for (const auto& [name, source] : mSources) {
        const bool mayContain = path == source.relativePath || path.starts_with(source.relativePath + "/");
        const bool isBeingConverted = mConverted.contains({name, type.kind}) && !mConverted[{name, type.kind}];
        if (!mayContain || isBeingConverted || !Converter::Of(source.extension)) continue;
        const Converted& converted = Convert(source, type.kind);
        for (size_t i = 0; i < converted.built.relativePaths.size(); ++i) {
            if (converted.built.relativePaths[i] != path) continue;
            if (const auto asset = converted.bundle->LoadAsset(converted.built.assetPaths[i], &type))
                return asset->Value();
        }
    }
    throw Error(Format("there is no {0} {1}", type.kind, path));
}

const ContentLoader::Converted& ContentLoader::Convert(const Source& source, std::string_view kind) {
    std::shared_ptr<const Converted>& converted = mConverted[{source.path, kind}];
    if (converted) return *converted;
    BundleDraft draft{.loader = this, .onlyKind = kind};
    try {
        Converter::Of(source.extension)->convert(source, Read(source.path), draft);
    } catch (const std::exception& error) {
        mConverted.erase({source.path, kind});
        throw Error(source.path + ": " + error.what());
    }
    converted = std::make_shared<const Converted>(
        Converted{draft.built, AssetBundle::LoadFromMemory(draft.writer.Write(), source.path)});
    return *converted;
}

}  // namespace Quillory
