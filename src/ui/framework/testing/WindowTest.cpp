#include "ui/framework/testing/WindowTest.h"

#include "core/events/EventManager.h"
#include "core/tasks/CoroutineManager.h"
#include "core/tasks/SchedularManager.h"
#include "engine/application/Screen.h"
#include "ui/framework/texts/TMPTextPool.h"

namespace Quillory {

WindowTest::WindowTest() {
    Screen::SetSize(1920, 1080);
    InitManagers<CoroutineManager, SchedularManager, EventManager, UIManager, LuaManager>();
    windows = Manager::Get<UIManager>();
    Start(R"(
        notes = {}
        function Note(...)
            local all = {...}
            for i = 1, select("#", ...) do all[i] = tostring(all[i]) end
            table.insert(notes, table.concat(all, ","))
        end
        function Get(path, class) return root.transform:Find(path):GetComponent(class) end
        function WindowOnAction(action, name, window, first) if action == "OnCreateView" then root = first end end)");
    for (const char* path : TMPTextPool::TXT_PROTO_PATH) {
        PutTemplate(path, R"({"RichText": {}, "ContentSizeFitter": {}, "UILocalize": {}})");
    }
    TMPTextPool::CreateSingleton();
    TMPTextPool::Instance()->Init();
}

void WindowTest::PutTemplate(const std::string& path, const std::string& json) {
    AssetPaths::Put(path, std::const_pointer_cast<ObjectTemplate>(ObjectTemplate::Parse(json, path)));
}

void WindowTest::Define(const std::string& name, const std::string& type, const std::string& attributes,
                        const std::string& members) {
    PutTemplate(name, R"({"Canvas": {}, "GraphicRaycaster": {})" + (members.empty() ? "" : "," + members) + "}");
    files["Table"] = Format("<data><Window name='{0}' type='{1}' prefab='{0}' {2}/></data>", name, type, attributes);
    windows->LoadWindowXML("Table");
}

void WindowTest::Open(const std::string& children) {
    Define("W", "Common.LuaWindow", "", R"("children": [)" + children + "]");
    windows->ShowWindow("W", kNotAnimated);
    RunFrames(1);
}

std::vector<std::string> WindowTest::TakeNotes() {
    std::vector<std::string> texts;
    const int count = std::stoi(Eval("return #notes"));
    for (int i = 1; i <= count; ++i) texts.push_back(Eval(Format("return notes[{0}]", i)));
    Eval("notes = {}");
    return texts;
}

SceneObject& WindowTest::ObjectAt(std::string_view path) const {
    return need(windows->UIRoot()->Find(path), "object at the path").Object();
}

}  // namespace Quillory
