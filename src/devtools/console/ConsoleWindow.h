#pragma once

#include "devtools/console/DebugConsole.h"

namespace Quillory {

struct LogConst {
    /// Folder of the console's templates in the built-in resources.
    static constexpr const char* UI_PACKAGE_PATH = "DebugConsole/DebugConsole";
};

/// Base class of the console's windows. Each window has its own canvas, drawn above all others.
class ConsoleWindow : public Component {
public:
    /// Creates a window from one of the console's templates. Throws `Error` if the template doesn't exist.
    template <class T>
    static T& Make(DebugConsole& console, const std::string& layout, const std::string& name) {
        T& window = MakeRoot(layout, name).AddComponent<T>();
        window.manager = &console;
        return window;
    }

    void Show();
    void Hide() { Object().SetActive(false); }

protected:
    virtual void OnShown() = 0;

    /// `ObjectAt` returns the child object at a path in the template, and `ComponentAt` returns a component of that
    /// object. Both throw `Error` if nothing is found.
    template <class T>
    static T& ComponentAt(const SceneObject& from, std::string_view path) {
        return need(ObjectAt(from, path).GetComponent<T>(), "component in a template of the console");
    }
    static SceneObject& ObjectAt(const SceneObject& from, std::string_view path);
    template <class T>
    T& ComponentAt(std::string_view path) const {
        return ComponentAt<T>(Object(), path);
    }

    static SceneObject& Instantiate(const std::string& layout, Transform* parent);
    /// Changes how an object looks: for example, `SetLook(row, "selected", true)` shows a row as selected. The template
    /// defines what this means, in the object's `PageController` with this name. `page` is a flag or an index.
    static void SetLook(const SceneObject& object, std::string_view controller, int page);
    /// `OnClick` and `OnSwitch` set the callback of the button or switch at `path`, and replace the previous one.
    void OnClick(std::string_view path, const OwnedDelegate<void()>& action) const;
    void OnSwitch(std::string_view path, bool on, const OwnedDelegate<void(bool)>& action) const;

    Ref<DebugConsole> manager;

private:
    static SceneObject& MakeRoot(const std::string& layout, const std::string& name);
};

/// Shows a log entry with its full text and stack.
class UIDebugConsoleDetail final : public ConsoleWindow {
public:
    void Refresh(const LogEntry& entry);

protected:
    void OnShown() override;
};

class UIDebugConsoleSetting final : public ConsoleWindow {
protected:
    void OnShown() override;

private:
    void OckColor(int32_t index);
    void OckClose();
};

}  // namespace Quillory
