#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Creates the content of a bundle file. The same entries always result in the same bytes.
class BundleWriter {
public:
    /// Adds an entry. If several entries have the same name, a load that doesn't specify a class returns the first of
    /// them. By default, the title is the last part of the name, without extension.
    void Add(std::string name, std::string kind, std::string bytes, std::string title = {});
    std::string Write();

private:
    struct Entry {
        std::string name, title, kind, bytes;
    };
    std::vector<Entry> mEntries;
};

}  // namespace Quillory
