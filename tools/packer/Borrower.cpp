/*
 * Converts source files on demand for a converter that needs their assets, and serves these from
 * bundles in memory. `Load` finds candidate sources by path, and `Convert` makes each pair of
 * source and kind once and keeps it in `mMade`. An empty entry there marks a conversion in
 * progress, which stops files that refer to each other from recursing endlessly.
 */
#include "Borrower.h"

#include "Converter.h"
#include "OutputFolder.h"
#include "assets/bundle/AssetBundle.h"

namespace Quillory {

/// The assets made from one source file, in their own bundle.
struct Borrower::Made {
    BuiltBundle built;
    std::shared_ptr<AssetBundle> bundle;
};

std::string Borrower::Read(const std::string& path) {
    const auto source = mSources.find(path);
    if (source == mSources.end()) throw Error("there is no file " + path);
    mBorrowed.insert(path);
    return ReadWhole(source->second.file);
}

std::shared_ptr<void> Borrower::Load(const std::string& path, const AssetClass& type) {
    for (const auto& [name, source] : mSources) {
        // The source "Units/Knight" matches "Units/Knight" and "Units/Knight/Run", but not
        // "Units/Knights".
        const bool mayMake = path == source.relativePath || path.starts_with(source.relativePath + "/");
        const bool busy = mMade.contains({name, type.kind}) && !mMade[{name, type.kind}];
        if (!mayMake || busy || !Converter::Of(source.extension)) continue;
        const Made& made = Convert(source, type.kind);
        for (size_t i = 0; i < made.built.relativePaths.size(); ++i) {
            if (made.built.relativePaths[i] != path) continue;
            if (const auto asset = made.bundle->LoadAsset(made.built.assetPaths[i], &type)) return asset->Value();
        }
    }
    throw Error(Format("there is no {0} {1}", type.kind, path));
}

const Borrower::Made& Borrower::Convert(const Source& source, std::string_view kind) {
    // This adds the empty entry. The reference survives nested conversions, because inserting into
    // a `std::map` doesn't move its elements.
    std::shared_ptr<const Made>& made = mMade[{source.path, kind}];
    if (made) return *made;
    BundleDraft draft{.borrower = this, .onlyKind = kind};
    try {
        Converter::Of(source.extension)->convert(source, Read(source.path), draft);
    } catch (const std::exception& error) {
        // If the empty entry stayed, later loads would skip this source as busy instead of trying
        // it again.
        mMade.erase({source.path, kind});
        throw Error(source.path + ": " + error.what());
    }
    made =
        std::make_shared<const Made>(Made{draft.built, AssetBundle::LoadFromMemory(draft.writer.Write(), source.path)});
    return *made;
}

}  // namespace Quillory
