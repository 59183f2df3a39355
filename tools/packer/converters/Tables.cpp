#include <google/protobuf/compiler/importer.h>
#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/io/zero_copy_stream_impl_lite.h>
#include <google/protobuf/text_format.h>

#include "../Converter.h"
#include "assets/bundle/TextAsset.h"
#include "engine/base/Error.h"
#include "engine/base/Format.h"
#include "protocol/profile/ProfileManager.h"

namespace Quillory {

/// Folders of the schema and of the files that it imports. Defined by the build.
extern const char* kSchemaFolder;
extern const char* kProtobufFolder;

namespace {

namespace proto = google::protobuf;

/// Stores the first error that is found in the schema or in a table.
class FirstError final : public proto::io::ErrorCollector, public proto::compiler::MultiFileErrorCollector {
public:
    std::string text;

    void AddError(int line, int column, const std::string& message) override { AddError("", line, column, message); }
    void AddError(const std::string& file, int line, int column, const std::string& message) override {
        if (!text.empty()) return;
        const std::string location = file.empty() ? "" : file + ": ";
        text = Format("{0}line {1}, column {2}: {3}", location, line + 1, column + 1, message);
    }
};

/// The message types of the schema, read from its files.
class Schema {
public:
    Schema() : mImporter(&mFiles, &mError) {
        mFiles.MapPath("", kSchemaFolder);
        mFiles.MapPath("", kProtobufFolder);
        for (const char* file : {"TablesAToF.proto", "TablesGToP.proto", "TablesQToW.proto"}) {
            if (!mImporter.Import(file)) throw Error(mError.text);
        }
    }

    std::unique_ptr<proto::Message> Make(const std::string& type) {
        const auto* descriptor = mImporter.pool()->FindMessageTypeByName("PbProtocol." + type);
        if (!descriptor) throw Error("there is no table type " + type);
        return std::unique_ptr<proto::Message>(mFactory.GetPrototype(descriptor)->New());
    }

private:
    proto::compiler::DiskSourceTree mFiles;
    FirstError mError;
    proto::compiler::Importer mImporter;
    proto::DynamicMessageFactory mFactory;
};

/// Returns the name of the table's message type. The first line can set it ("# proto-message: CommonLang"). By default,
/// it is the file's name.
std::string TypeOf(const Source& source, std::string_view text) {
    constexpr std::string_view kMark = "# proto-message: ";
    if (!text.starts_with(kMark)) return source.Title();
    return std::string(text.substr(kMark.size(), text.find_first_of("\r\n") - kMark.size()));
}

/// The tables in which the game looks up rows by ID.
constexpr std::string_view kById[] = {
#define BY_ID(Table) #Table,
#define OTHER(Table)
    PROFILE_TABLES(BY_ID, OTHER)
#undef BY_ID
#undef OTHER
};
/// The tables in `kById` that may have several rows with the same ID, such as the waves of a level.
constexpr std::string_view kSeries[] = {"DynamicDrop",     "EffectLevel",     "EnterBattleActionPool",
                                        "EnterBattlePool", "PVE2MonsterWave", "StarUpgradeInfos",
                                        "WeaponGrowInfo"};

/// Warns about rows with the same ID: the game finds only the first of them.
void CheckIds(const Source& source, const proto::Message& table, const proto::TextFormat::ParseInfoTree& positions,
              BundleDraft& bundle) {
    const auto isIn = [&](const auto& names) {
        return std::ranges::find(names, table.GetDescriptor()->name()) != std::end(names);
    };
    if (!isIn(kById) || isIn(kSeries)) return;
    const auto* rows = table.GetDescriptor()->FindFieldByName("infos");
    const auto* id = rows->message_type()->FindFieldByName("tblId");
    std::map<int32_t, int> lines;
    for (int i = 0; i < table.GetReflection()->FieldSize(table, rows); ++i) {
        const proto::Message& row = table.GetReflection()->GetRepeatedMessage(table, rows, i);
        if (!row.GetReflection()->HasField(row, id)) continue;
        const int32_t value = row.GetReflection()->GetInt32(row, id);
        const int line = positions.GetTreeForNested(rows, i)->GetLocation(id, -1).line + 1;
        const auto [first, isNew] = lines.emplace(value, line);
        if (!isNew) {
            bundle.notes[source.path].push_back(
                Format("the rows in lines {0} and {1} have the same tblId, {2}; the game uses only the first one",
                       first->second, line, value));
        }
    }
}

}  // namespace

/// Converts a table in protobuf's text format.
void ConvertTable(const Source& source, std::string text, BundleDraft& bundle) {
    static Schema schema;
    if (text.starts_with("\xEF\xBB\xBF")) text.erase(0, 3);
    const auto table = schema.Make(TypeOf(source, text));
    FirstError error;
    proto::TextFormat::ParseInfoTree positions;
    proto::TextFormat::Parser parser;
    parser.RecordErrorsTo(&error);
    parser.WriteLocationsTo(&positions);
    if (!parser.ParseFromString(text, table.get())) throw Error(error.text);
    CheckIds(source, *table, positions, bundle);
    bundle.Add(source, TextAsset::kAssetKind, table->SerializeAsString());
}

REGISTER_CONVERTER(Table, ".textproto", TargetBundle::Folder, ConvertTable)

}  // namespace Quillory
