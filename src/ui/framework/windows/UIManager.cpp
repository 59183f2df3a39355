#include "ui/framework/windows/UIManager.h"

#include <pugixml.hpp>

#include "assets/Assets.h"
#include "engine/content/ObjectTemplate.h"
#include "core/base/ProfilerFactory.h"
#include "core/lua/ScriptExport.h"
#include "engine/time/Time.h"
#include "ui/framework/XmlAsset.h"

namespace Quillory {

void UIManager::LoadWindowXML(const std::string& path) {
    try {
        const pugi::xml_document table = ReadXmlAsset(path);
        for (const pugi::xml_node row : table.child("data").children("Window")) {
            const WndProf prof = WndProf::Read(row);
            if (!_wndProfs.emplace(prof.name, prof).second) throw Error("there are two windows " + prof.name);
        }
    } catch (const Error& error) {
        Debug::LogError("Window table {0}: {1}", path, error.what());
    }
}

int32_t UIManager::GetWindowOrder(const std::string& windowName) const {
    const auto prof = _wndProfs.find(windowName);
    if (prof == _wndProfs.end()) return 0;
    const int64_t base = WindowTypeSortingOrder::GetOrderByWndType(prof->second.wndType);
    return static_cast<int32_t>(base + prof->second.sortingOrder);
}

void UIManager::PreloadPrefabAsset() {
    const double start = Time::RealtimeSinceStartup();
    const auto profiler = ProfilerFactory::GetAndStartProfiler("Init.PreloadUIWindow");
    int count = 0;
    for (const auto& [name, prof] : _wndProfs) {
        if (prof.preload && Assets::Load<ObjectTemplate>(prof.prefab)) ++count;
    }
    Debug::Log("Preload UI Prefab {0} = {1} ms ", count, (Time::RealtimeSinceStartup() - start) * 1000);
}

SCRIPT_CLASS(UIManager) {
    exports.Function<&UIManager::GetWndProfs>();
    exports.Function<&UIManager::GetWindowOrder>();
}

}  // namespace Quillory
