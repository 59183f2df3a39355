#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Reads and writes whole files and text assets. A failed write logs an error and leaves the old file unchanged.
namespace Quillory {

/// Throws `Error` if the file can't be read.
std::string ReadAllBytes(const std::string& file);
bool WriteAllBytes(const std::string& file, std::string_view bytes);

/// Returns the text of a file. Without a byte order mark, the file is read as UTF-8. Returns an empty string if the
/// file doesn't exist, and throws `Error` if it can't be read.
std::string ReadAllText(const std::string& file);
/// Returns the lines of a text file, or nullopt if it doesn't exist.
std::optional<std::vector<std::string>> ReadAllTextList(const std::string& file);
/// Writes the text as UTF-8 with a byte order mark.
bool WriteAllText(const std::string& file, std::string_view data);

// `ProfileLoadBytes` and `LoadByteFile` return the bytes of a text asset, and throw `Error` if it doesn't exist.

std::string ProfileLoadBytes(const std::string& file);
std::string LoadByteFile(const std::string& path);

}  // namespace Quillory
