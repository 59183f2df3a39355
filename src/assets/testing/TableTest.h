#pragma once

#include "assets/testing/AssetTest.h"
#include "core/CoreServices.h"
#include "protocol/codec/Codec.h"

namespace Quillory {

/// Base class of tests with their own config tables and assets. Add both, then call `StartContent`.
class TableTest : public AssetTest {
protected:
    template <MessageClass Record>
    void AddTable(const Record& table) {
        tables[std::string("Profile/") + Record::Schema.name] = Encode(table);
    }

    /// Writes the content and starts the game's asset layer. Tables that the test hasn't added are empty.
    void StartContent() {
        content.Write();
        StartAssets();
        Runtime::State<CoreServices>().assetBytes = [this](const std::string& path) {
            return std::optional(tables.contains(path) ? tables.at(path) : std::string());
        };
    }

    TestContent content;
    std::map<std::string, std::string> tables;
};

}  // namespace Quillory
