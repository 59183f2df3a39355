#include <map>

#include "Output.h"

namespace Schema {

namespace {

std::string TableName(const Descriptor* type) {
    return (type->containing_type() ? type->containing_type()->name() + "_" : "") + type->name() + "_Fields";
}

std::string Modifiers(const FieldDescriptor* field) {
    std::string text;
    if (field->is_repeated()) text += ".List()";
    if (field->is_required()) text += ".AlwaysWritten()";
    if (field->has_default_value()) {
        const bool flag = field->cpp_type() == FieldDescriptor::CPPTYPE_BOOL;
        const int value = flag ? field->default_value_bool() : field->default_value_int32();
        text += ".WithDefault(" + std::to_string(value) + ")";
    }
    return text;
}

void WriteFields(const Descriptor* type, Output& out) {
    const std::string name = ClassName(type);
    out.Line("constexpr std::array<Field, $count$> $table$ = {{", "count", std::to_string(type->field_count()), "table",
             TableName(type));
    for (int i = 0; i < type->field_count(); ++i) {
        const FieldDescriptor* field = type->field(i);
        const std::string recordType =
            field->message_type() ? ", &" + ClassName(field->message_type()) + "::Schema" : std::string();
        out.Line(
            "    Field($number$, \"$name$\", FieldKind::$kind$, offsetof($type$, $member$)$recordType$)$modifiers$,",
            "number", std::to_string(field->number()), "name", field->name(), "kind", KindName(field), "type", name,
            "member", MemberName(field), "recordType", recordType, "modifiers", Modifiers(field));
    }
    out.Line("}};");
    out.Line(
        "constexpr MessageType $type$::Schema =\n"
        "    Describe<Codec, $type$, $table$>(\"$name$\", $key$, offsetof($type$, extensionObject));\n",
        "type", name, "table", TableName(type), "name", type->full_name().substr(type->file()->package().size() + 1),
        "key", std::to_string(TypeKey(type)));
}

void WriteMembers(const EnumDescriptor* type, Output& out) {
    out.Line("constexpr EnumMember $name$_Members[] = {", "name", type->name());
    for (int i = 0; i < type->value_count(); ++i) out.Line("    {\"$name$\", $name$},", "name", type->value(i)->name());
    out.Line("};");
    out.Line("constexpr EnumType $name$_Type = {\"$name$\", $key$, $name$_Members};", "name", type->name(), "key",
             std::to_string(TypeKey(type)));
    out.Line("const EnumType& SchemaOf($name$) {\n    return $name$_Type;\n}\n", "name", type->name());
}

}  // namespace

void WriteTables(const FileDescriptor* file, GeneratorContext* context) {
    Output out(context, "protocol/messages/" + FamilyName(file) + ".tables.h");
    out.Line("// Generated from src/protocol/schema/$file$. Included only by the .cpp that defines `Codec`.", "file",
             file->name());
    out.Line("#include \"protocol/messages/$family$.h\"\n\nnamespace Quillory::PbProtocol {\n", "family",
             FamilyName(file));
    for (int i = 0; i < file->enum_type_count(); ++i) WriteMembers(file->enum_type(i), out);
    for (const Descriptor* type : SortedTypes(file)) WriteFields(type, out);
    out.Line("}  // namespace Quillory::PbProtocol");
}

void WriteLibrary(const std::vector<const FileDescriptor*>& files, GeneratorContext* context) {
    std::map<int, std::string> messages;
    std::map<int, std::string> enums;
    Output out(context, "protocol/messages/Library.tables.h");
    out.Line("// All types, sorted by key. Included only by the .cpp that looks them up.");
    for (const FileDescriptor* file : files) {
        out.Line("#include \"protocol/messages/$family$.h\"", "family", FamilyName(file));
        for (const Descriptor* type : SortedTypes(file)) messages[TypeKey(type)] = ClassName(type);
        for (int i = 0; i < file->enum_type_count(); ++i) {
            enums[TypeKey(file->enum_type(i))] = file->enum_type(i)->name();
        }
    }
    out.Line("\nnamespace Quillory::PbProtocol {\n\nconstexpr const MessageType* MessageTypes[] = {");
    for (const auto& [key, name] : messages) out.Line("    &$name$::Schema,", "name", name);
    out.Line("};\n\nconstexpr const EnumType& (*EnumTypes[])() = {");
    for (const auto& [key, name] : enums) {
        out.Line("    []() -> const EnumType& { return SchemaOf($name$()); },", "name", name);
    }
    out.Line("};\n\n}  // namespace Quillory::PbProtocol");
}

}  // namespace Schema
