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
    return ReadWhole(source->second.file);
}

std::shared_ptr<void> ContentLoader::Load(const std::string& path, const AssetClass& type) {
    for (const auto& [name, source] : mSources) {
        const bool mayMake = path == source.relativePath || path.starts_with(source.relativePath + "/");
        const bool busy = mConverted.contains({name, type.kind}) && !mConverted[{name, type.kind}];
        if (!mayMake || busy || !Converter::Of(source.extension)) continue;
        const Converted& made = Convert(source, type.kind);
        for (size_t i = 0; i < made.built.relativePaths.size(); ++i) {
            if (made.built.relativePaths[i] != path) continue;
            if (const auto asset = made.bundle->LoadAsset(made.built.assetPaths[i], &type)) return asset->Value();
        }
    }
    throw Error(Format("there is no {0} {1}", type.kind, path));
}

const ContentLoader::Converted& ContentLoader::Convert(const Source& source, std::string_view kind) {
    std::shared_ptr<const Converted>& made = mConverted[{source.path, kind}];
    if (made) return *made;
    BundleDraft draft{.loader = this, .onlyKind = kind};
    try {
        Converter::Of(source.extension)->convert(source, Read(source.path), draft);
    } catch (const std::exception& error) {
        mConverted.erase({source.path, kind});
        throw Error(source.path + ": " + error.what());
    }
    made = std::make_shared<const Converted>(
        Converted{draft.built, AssetBundle::LoadFromMemory(draft.writer.Write(), source.path)});
    return *made;
}

}  // namespace Quillory
