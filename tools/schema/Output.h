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

/// One file that the plugin writes; `$name$` in a line stands for a value.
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

/// `Battle` for `Battle.proto`.
std::string FamilyName(const FileDescriptor* file);
/// `Log::Content` for the record nested in `Log`.
std::string ClassName(const Descriptor* type);
/// The field's name, with an underscore behind it where the language keeps the name for itself.
std::string MemberName(const FieldDescriptor* field);
/// The name of the field's `FieldKind`.
std::string KindName(const FieldDescriptor* field);
int TypeKey(const Descriptor* type);
int TypeKey(const EnumDescriptor* type);
/// The message that the client sends under this id, if the schema names one.
std::string RequestName(const EnumValueDescriptor* id);
/// The file's types, each behind the records that it holds inside.
std::vector<const Descriptor*> InOrder(const FileDescriptor* file);

void WriteHeader(const FileDescriptor* file, GeneratorContext* context);
void WriteTables(const FileDescriptor* file, GeneratorContext* context);
void WriteForward(const std::vector<const FileDescriptor*>& files, GeneratorContext* context);
void WriteRequests(const std::vector<const FileDescriptor*>& files, GeneratorContext* context);
void WriteLibrary(const std::vector<const FileDescriptor*>& files, GeneratorContext* context);

}  // namespace Schema
