#include "core/util/PathFunctions.h"

#include "core/strings/StringFunctions.h"
#include "core/strings/StringUtility.h"
#include "engine/application/Application.h"
#include "engine/base/Error.h"
#include "engine/files/Files.h"
#include "engine/files/Folders.h"

namespace Quillory {

namespace {

std::string PathAfter(const std::string& path, std::string_view folder) {
    const size_t found = path.find(folder);
    if (found == path.npos) throw Error("No folder " + std::string(folder) + " in the path " + path);
    return path.substr(found + folder.size());
}

bool EndsInLua(const std::string& name) {
    return name.size() >= 4 && ::strcasecmp(name.c_str() + name.size() - 4, ".lua") == 0;
}

}  // namespace

std::string Util::GetFilePath(const std::string& name, bool relative) {
    if (relative) return name + ".txt";
    const bool isScript = EndsInLua(name);
    std::string path = isScript ? name.substr(0, name.size() - 4) : name;
    std::replace(path.begin(), path.end(), '.', '/');
    return Folders::ApplicationData() + "/Res/" + path + (isScript ? ".lua" : ".txt");
}

std::string Util::AppContentPath() {
    const std::string& data = Folders::ApplicationData();
    switch (Application::Current().platform) {
        case Platform::IPhone: return data + "/Raw/";
        case Platform::Android: return "jar:file://" + data + "!/assets/";
        default: return data + "/StreamingAssets/";
    }
}

std::string Util::StreamingAssetsPath(const std::string& file) {
    return Folders::StreamingAssets() + "/" + file;
}

std::string Util::GetResourcePath(const std::string& path) {
    const auto pieces = SplitText(PathAfter(path, "Resources/"), ".");
    return pieces.empty() ? std::string() : pieces.front();
}

std::string Util::GetAssetPath(const std::string& path) {
    return "Assets/" + PathAfter(path, "Assets/");
}

std::string Util::GetResReactivePath(const std::string& path) {
    const std::string rest = PathAfter(path, "Res/");
    const size_t point = rest.rfind('.');
    if (point == rest.npos) throw Error("No extension in the path " + path);
    return rest.substr(0, point);
}

std::string Util::GetFileNameWithoutExtension(const std::string& file) {
    const std::string name = file.substr(file.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

std::string Util::PathSeparator(const std::string& path) {
    return StringUtility::PathSeparator(path);
}

std::string Util::FolderOfRoutine(const std::string& path, const std::string& root) {
    std::string folder = root;
    for (const std::string& piece : SplitText(PathSeparator(path), "/")) {
        if (piece.find('.') == piece.npos) folder.append("/").append(piece);
    }
    return folder;
}

void Util::CreateRoutine(const std::string& path, const std::string& root) {
    Files::CreateFolder(FolderOfRoutine(path, root));
}

}  // namespace Quillory
