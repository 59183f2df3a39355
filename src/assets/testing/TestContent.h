#pragma once

#include "assets/bundle/BuiltBundle.h"
#include "assets/bundle/BundleWriter.h"

namespace Quillory {

/// Bundles made on the spot, in the folder of installed files:
/// `TestContent().Bundle("ui.vessand").Text("Data/Words", "a b").Write();`
class TestContent {
public:
    /// Assets that follow belong to this one.
    TestContent& Bundle(const std::string& name, std::vector<std::string> needs = {});
    TestContent& Add(const std::string& relativePath, const std::string& kind, const std::string& bytes);
    TestContent& Text(const std::string& relativePath, const std::string& text) { return Add(relativePath, "text", text); }
    /// An asset that only its bundle finds.
    TestContent& AddHidden(const std::string& name, const std::string& kind, const std::string& bytes);

    /// With the manifests, shaders and atlases that the game needs to start, empty ones where the test made none.
    void Write();

private:
    bool Has(const std::string& bundle) const;

    struct Content {
        BuiltBundle built;
        BundleWriter writer;
    };
    std::vector<Content> mBundles;
};

}  // namespace Quillory
