#include <google/protobuf/compiler/plugin.h>
#include <google/protobuf/descriptor.pb.h>
#include <google/protobuf/unknown_field_set.h>

#include <functional>
#include <set>

#include "Output.h"

namespace Schema {

namespace {

/// Returns the custom option that our schema sets for a type, field or message ID. Null if there is none. Protobuf
/// stores it as an unknown field, because Options.proto isn't compiled into the plugin.
const google::protobuf::UnknownField* CustomOption(const google::protobuf::Message& options) {
    const auto& unknown = options.GetReflection()->GetUnknownFields(options);
    for (int i = 0; i < unknown.field_count(); ++i) {
        if (unknown.field(i).number() == 50000) return &unknown.field(i);
    }
    return nullptr;
}

int Option(const google::protobuf::Message& options) {
    const auto* option = CustomOption(options);
    return option ? static_cast<int>(option->varint()) : -1;
}

}  // namespace

std::string FamilyName(const FileDescriptor* file) {
    return file->name().substr(0, file->name().rfind('.'));
}

std::string ClassName(const Descriptor* type) {
    return type->containing_type() ? ClassName(type->containing_type()) + "::" + type->name() : type->name();
}

std::string MemberName(const FieldDescriptor* field) {
    static const std::set<std::string> reserved = {"class", "default", "switch"};
    return reserved.count(field->name()) ? field->name() + "_" : field->name();
}

std::string KindName(const FieldDescriptor* field) {
    switch (field->type()) {
        case FieldDescriptor::TYPE_INT32: return "Int32";
        case FieldDescriptor::TYPE_INT64: return "Int64";
        case FieldDescriptor::TYPE_UINT32: return "UInt32";
        case FieldDescriptor::TYPE_UINT64: return "UInt64";
        case FieldDescriptor::TYPE_SINT32: return "SInt32";
        case FieldDescriptor::TYPE_SINT64: return "SInt64";
        case FieldDescriptor::TYPE_FLOAT: return "Float";
        case FieldDescriptor::TYPE_BOOL: return "Bool";
        case FieldDescriptor::TYPE_STRING: return Option(field->options()) == 1 ? "OptionalString" : "String";
        case FieldDescriptor::TYPE_BYTES: return "Bytes";
        case FieldDescriptor::TYPE_MESSAGE: return "Record";
        default: return "";
    }
}

int TypeKey(const Descriptor* type) {
    return Option(type->options());
}

int TypeKey(const EnumDescriptor* type) {
    return Option(type->options());
}

std::string RequestName(const EnumValueDescriptor* id) {
    const auto* option = CustomOption(id->options());
    return option ? option->length_delimited() : "";
}

std::vector<const Descriptor*> SortedTypes(const FileDescriptor* file) {
    std::vector<const Descriptor*> ordered;
    std::set<const Descriptor*> seen;
    const std::function<void(const Descriptor*)> visit = [&](const Descriptor* type) {
        if (type->file() != file || !seen.insert(type).second) return;
        for (int i = 0; i < type->nested_type_count(); ++i) visit(type->nested_type(i));
        for (int i = 0; i < type->field_count(); ++i) {
            if (type->field(i)->message_type()) visit(type->field(i)->message_type());
        }
        ordered.push_back(type);
    };
    for (int i = 0; i < file->message_type_count(); ++i) visit(file->message_type(i));
    return ordered;
}

namespace {

/// Checks that the generated structs support everything in the file, and that each key exists and is unique. Returns
/// false and sets `error` if not.
bool Check(const FileDescriptor* file, std::set<int>& keys, std::string* error) {
    for (int i = 0; i < file->enum_type_count(); ++i) {
        const EnumDescriptor* type = file->enum_type(i);
        if (TypeKey(type) < 0 || !keys.insert(TypeKey(type)).second) *error = type->name() + ": needs a key of its own";
        for (int id = 0; id < type->value_count(); ++id) {
            const std::string record = RequestName(type->value(id));
            if (!record.empty() && !file->pool()->FindMessageTypeByName(file->package() + "." + record)) {
                *error = type->value(id)->name() + ": there is no message " + record;
            }
        }
    }
    for (const Descriptor* type : SortedTypes(file)) {
        if (TypeKey(type) < 0 || !keys.insert(TypeKey(type)).second) *error = type->name() + ": needs a key of its own";
        for (int i = 0; i < type->field_count(); ++i) {
            const FieldDescriptor* field = type->field(i);
            if (KindName(field).empty()) *error = field->full_name() + ": a field of this type is not supported";
            if (field->number() > 2047) *error = field->full_name() + ": field numbers end at 2047";
            if (i && field->number() < type->field(i - 1)->number()) *error = field->full_name() + ": out of order";
        }
    }
    return error->empty();
}

class Generator : public google::protobuf::compiler::CodeGenerator {
public:
    bool GenerateAll(const std::vector<const FileDescriptor*>& files, const std::string&, GeneratorContext* context,
                     std::string* error) const override {
        std::vector<const FileDescriptor*> families;
        std::set<int> keys;
        for (const FileDescriptor* file : files) {
            if (FamilyName(file) == "Options") continue;
            if (!Check(file, keys, error)) return false;
            families.push_back(file);
            WriteHeader(file, context);
            WriteTables(file, context);
        }
        WriteForward(families, context);
        WriteRequests(families, context);
        WriteLibrary(families, context);
        return true;
    }

    bool Generate(const FileDescriptor*, const std::string&, GeneratorContext*, std::string*) const override {
        return false;
    }
};

}  // namespace

}  // namespace Schema

int main(int argc, char** argv) {
    const Schema::Generator generator;
    return google::protobuf::compiler::PluginMain(argc, argv, &generator);
}
