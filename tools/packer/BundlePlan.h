#pragma once

#include "Source.h"
#include "assets/AssetPackMap.h"
#include "assets/BuiltBundle.h"

namespace Quillory {

/// Decides which bundle each source file is packed into, and which files are only copied.
class BundlePlan {
public:
    /// Plans the bundles for these sources. Throws `Error`, with a line for each source that can't be packed.
    BundlePlan(const std::map<std::string, Source>& sources, bool usesPacks);

    std::map<std::string, std::vector<const Source*>> bundles;
    /// Files that are copied unchanged. Maps paths in the content folder to target paths.
    std::map<std::string, std::string> plainFiles;
    /// Fonts that are copied from the system. Maps paths in the system to target paths.
    std::map<std::string, std::string> installedFonts;
    /// The text of "AssetsPackRules.txt".
    std::string packRules;

    /// Returns the path of a bundle's file.
    std::string FileOf(const std::string& bundle);

    /// Throws `Error` if two assets in the bundles have the same path.
    void CheckPaths(const std::vector<BuiltBundle>& bundles) const;
    /// Returns the name of the bundle for each asset path. Leaves out templates.
    static std::map<std::string, std::string> BundlesByAsset(const std::vector<BuiltBundle>& bundles);

private:
    void PlanInstalledFont(const std::string& name);
    /// Plans the system fonts that a ".font" file lists. Throws `Error` if a listed font file is missing.
    void PlanInstalledFonts(const Source& font);
    void RenameConflictingVariants();
    /// Returns whether the source isn't packed into a bundle. If so, plans what happens to it.
    bool PlanPlainFile(const Source& source);
    bool BelongsToModel(const Source& source) const;
    /// Returns the name of the source's bundle. Most sources share a bundle with the others in their folder.
    std::string BundleOf(const Source& source) const;

    const std::map<std::string, Source>& mSources;
    const bool mUsesPacks;
    AssetPackMap mPacks;
};

}  // namespace Quillory
