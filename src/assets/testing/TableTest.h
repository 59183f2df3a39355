#pragma once

#include "assets/testing/AssetTest.h"
#include "core/CoreServices.h"
#include "protocol/codec/Codec.h"

namespace Quillory {

/// Base of tests with config tables and assets of their own. The test fills both, then calls `StartContent`.
class TableTest : public AssetTest {
protected:
    template <MessageClass Record>
    void AddTable(const Record& table) {
        tables[std::string("Profile/") + Record::Schema.name] = Encode(table);
    }

    /// A table that the test has not made is there and empty.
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
