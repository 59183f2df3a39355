#pragma once

#include <string>
#include <vector>

namespace Quillory {

/// Puts entries into the bytes of a bundle. The same entries always give the same bytes.
class BundleWriter {
public:
    /// Adds an entry. Of entries with one name, the first is what a load without a class gives. The title is the
    /// asset's own name; left out, it is the last piece of the name.
    void Add(std::string name, std::string kind, std::string bytes, std::string title = {});
    std::string Write();

private:
    struct Entry {
        std::string name, title, kind, bytes;
    };
    std::vector<Entry> mEntries;
};

}  // namespace Quillory
