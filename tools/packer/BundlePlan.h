#pragma once

#include "Source.h"
#include "assets/AssetPackMap.h"
#include "assets/BuiltBundle.h"

namespace Quillory {

/// Which source goes where.
class BundlePlan {
public:
    /// Throws `Error`, with a line for each source that has no place.
    BundlePlan(const std::map<std::string, Source>& sources, bool usesPacks);

    std::map<std::string, std::vector<const Source*>> bundles;
    /// Files that are copied, by their path in the content.
    std::map<std::string, std::string> plainFiles;
    /// Fonts of the system that are copied: from where, and to where.
    std::map<std::string, std::string> installedFonts;
    /// The text of "AssetsPackRules.txt".
    std::string packRules;

    /// Where a bundle is written.
    std::string FileOf(const std::string& bundle);

    /// Throws `Error` when two assets have one path.
    void CheckPaths(const std::vector<BuiltBundle>& bundles) const;
    /// The bundle of each asset that others may need.
    static std::map<std::string, std::string> HomesOf(const std::vector<BuiltBundle>& bundles);

private:
    void PlanInstalledFont(const std::string& name);
    void PlanInstalledFonts(const Source& font);
    void SetVariantsApart();
    bool PlanPlainFile(const Source& source);
    bool BelongsToModel(const Source& source) const;
    std::string BundleOf(const Source& source) const;

    const std::map<std::string, Source>& mSources;
    const bool mUsesPacks;
    AssetPackMap mPacks;
};

}  // namespace Quillory
