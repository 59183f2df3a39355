/*
 * Checks the syntax of Lua, XML and JSON files, so that a broken one fails with an `Error` during
 * packing, and then hands the bytes to `ConvertText`, which stores them unchanged.
 */
#include <lua.hpp>
#include <pugixml.hpp>

#include "../Converter.h"
#include "assets/bundle/TextAsset.h"
#include "engine/base/Error.h"

namespace Quillory {

/// Packs the file unchanged.
void ConvertText(const Source& source, std::string bytes, BundleDraft& bundle) {
    bundle.Add(source, TextAsset::kAssetKind, std::move(bytes));
}

void ConvertScript(const Source& source, std::string bytes, BundleDraft& bundle) {
    const std::unique_ptr<lua_State, void (*)(lua_State*)> lua(luaL_newstate(), &lua_close);
    // This compiles the script without running it. The mode "t" refuses precompiled chunks, and
    // the "=" makes messages start with "line:3:" instead of a quoted source.
    if (luaL_loadbufferx(lua.get(), bytes.data(), bytes.size(), "=line", "t") != 0) {
        throw Error(lua_tostring(lua.get(), -1));
    }
    ConvertText(source, std::move(bytes), bundle);
}

void ConvertXml(const Source& source, std::string bytes, BundleDraft& bundle) {
    if (const auto result = pugi::xml_document().load_buffer(bytes.data(), bytes.size()); !result) {
        const auto lines =
            std::count(bytes.begin(), bytes.begin() + std::min<size_t>(result.offset, bytes.size()), '\n');
        throw Error("line " + std::to_string(lines + 1) + ": " + result.description());
    }
    ConvertText(source, std::move(bytes), bundle);
}

void ConvertJsonText(const Source& source, std::string bytes, BundleDraft& bundle) {
    if (std::string error; !Json::Parse(bytes, error)) throw Error(error);
    ConvertText(source, std::move(bytes), bundle);
}

REGISTER_CONVERTER(Lua, ".lua", TargetBundle::Folder, ConvertScript)
REGISTER_CONVERTER(Text, ".txt", TargetBundle::Folder, ConvertText)
REGISTER_CONVERTER(Xml, ".xml", TargetBundle::Folder, ConvertXml)
REGISTER_CONVERTER(Json, ".json", TargetBundle::Folder, ConvertJsonText)
REGISTER_CONVERTER(Bytes, ".bytes", TargetBundle::Folder, ConvertText)

}  // namespace Quillory
