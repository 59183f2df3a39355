#include <fstream>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/tokenizer.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/text_format.h>

#include "../Converter.h"
#include "assets/kinds/TextAsset.h"
#include "engine/base/Error.h"

namespace Quillory {

namespace {

namespace pb = google::protobuf;

/// All messages of the schema, as the build compiled it.
struct Schema {
    Schema() {
        pb::FileDescriptorSet files;
        std::ifstream in(SCHEMA_SET, std::ios::binary);
        if (!files.ParseFromIstream(&in)) throw Error("cannot read the schema " SCHEMA_SET);
        for (const auto& file : files.file()) pool.BuildFile(file);
    }

    pb::DescriptorPool pool;
    pb::DynamicMessageFactory factory{&pool};
};

class FirstError final : public pb::io::ErrorCollector {
public:
    void AddError(int line, int, const std::string& message) override {
        if (text.empty()) text = "line " + std::to_string(line + 1) + ": " + message;
    }
    std::string text;
};

/// A table is named like its type. "# proto-message: CommonLang" in the first line names another one.
std::string TypeOf(const Source& source, const std::string& text) {
    constexpr std::string_view kMark = "# proto-message: ";
    if (!text.starts_with(kMark)) return source.Title();
    return text.substr(kMark.size(), text.find_first_of("\r\n") - kMark.size());
}

}  // namespace

/// A config table in the schema's text form becomes what the game decodes.
void ConvertTable(const Source& source, std::string text, BundleDraft& bundle) {
    static Schema schema;
    const std::string name = TypeOf(source, text);
    const pb::Descriptor* type = schema.pool.FindMessageTypeByName("PbProtocol." + name);
    if (!type) throw Error("the schema has no " + name);

    const std::unique_ptr<pb::Message> table(schema.factory.GetPrototype(type)->New());
    FirstError error;
    pb::TextFormat::Parser parser;
    parser.RecordErrorsTo(&error);
    pb::io::ArrayInputStream input(text.data(), static_cast<int>(text.size()));
    if (!parser.Parse(&input, table.get())) throw Error(error.text);
    bundle.Add(source, TextAsset::kAssetKind, table->SerializeAsString());
}

REGISTER_CONVERTER(Table, ".textproto", Home::Folder, ConvertTable)

}  // namespace Quillory
