#pragma once

#include <google/protobuf/compiler/code_generator.h>
#include <google/protobuf/descriptor.h>
#include <google/protobuf/io/printer.h>
#include <google/protobuf/io/zero_copy_stream.h>

#include <memory>
#include <string>
#include <vector>

namespace Schema {

using google::protobuf::Descriptor;
using google::protobuf::EnumDescriptor;
using google::protobuf::EnumValueDescriptor;
using google::protobuf::FieldDescriptor;
using google::protobuf::FileDescriptor;
using google::protobuf::compiler::GeneratorContext;

/// A file that the plugin generates. In each line, `$name$` is replaced with that variable's value.
class Output {
public:
    Output(GeneratorContext* context, const std::string& path)
        : mStream(context->Open(path)), mPrinter(mStream.get(), '$') {}

    template <class... Values>
    void Line(const char* text, const Values&... values) {
        mPrinter.Print((std::string(text) + "\n").c_str(), values...);
    }
    void Indent() { mPrinter.Indent(); }
    void Outdent() { mPrinter.Outdent(); }

private:
    std::unique_ptr<google::protobuf::io::ZeroCopyOutputStream> mStream;
    google::protobuf::io::Printer mPrinter;
};

/// Returns the name of a schema file without its extension, such as `Battle` for `Battle.proto`.
std::string FamilyName(const FileDescriptor* file);
/// Returns the C++ name of a message type. For example, `Content` nested in `Log` becomes `Log::Content`.
std::string ClassName(const Descriptor* type);
/// Returns the name of the field, followed by an underscore if it is a keyword in C++.
std::string MemberName(const FieldDescriptor* field);
/// Returns the name of the field's `FieldKind`.
std::string KindName(const FieldDescriptor* field);
int TypeKey(const Descriptor* type);
int TypeKey(const EnumDescriptor* type);
/// Returns the name of the message that the client sends with this ID. Empty if the schema doesn't name one.
std::string RequestName(const EnumValueDescriptor* id);
/// Returns the types in the file, sorted so that each type comes after the types of its fields.
std::vector<const Descriptor*> SortedTypes(const FileDescriptor* file);

void WriteHeader(const FileDescriptor* file, GeneratorContext* context);
void WriteTables(const FileDescriptor* file, GeneratorContext* context);
void WriteForward(const std::vector<const FileDescriptor*>& files, GeneratorContext* context);
void WriteRequests(const std::vector<const FileDescriptor*>& files, GeneratorContext* context);
void WriteLibrary(const std::vector<const FileDescriptor*>& files, GeneratorContext* context);

}  // namespace Schema
