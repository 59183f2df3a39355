/*
 * Encodes text as UTF-16 bytes before it is written to the log folder.
 */
#include "core/log/DataLog.h"

#include "core/strings/Utf16.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

std::string LittleEndian(std::string_view text) {
    std::string bytes;
    for (const char16_t unit : ToUtf16(text)) {
        // The low byte goes first, whatever the byte order of the machine: "A" (0x0041) becomes 41
        // 00, and a character outside the basic plane takes four bytes.
        bytes += static_cast<char>(unit & 0xFF);
        bytes += static_cast<char>(unit >> 8);
    }
    return bytes;
}

}  // namespace

std::string DataLog::PathOf(const std::string& name) {
    return Folders::PersistentData() + "/Log/" + name;
}

void DataLog::Append(const std::string& name, std::string_view text) {
    Files::Append(PathOf(name), LittleEndian(text));
}

void DataLog::Write(const std::string& name, std::string_view text) {
    Files::Write(PathOf(name), LittleEndian(text));
}

}  // namespace Quillory
