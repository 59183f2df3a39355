#pragma once

#include "devtools/console/Command.h"
#include "devtools/console/LogEntry.h"
#include "devtools/console/LogFilter.h"
#include "engine/base/Debug.h"

namespace Quillory {

class UIDebugConsole;

/// Records log messages while enabled, filters them for the console window, and passes typed commands to their handler.
class DebugConsole final : public Component {
public:
    using Entries = std::vector<std::shared_ptr<LogEntry>>;

    /// Returns the first console that was enabled. Null if the game doesn't run in the developers' network; the static
    /// functions below then do nothing.
    static DebugConsole* instance();
    static void ExecuteCommand(const std::string& line);
    static void AddCommand(const std::string& cmd, const std::string& description, std::string_view methodName,
                           ConsoleCommands::Handlers type, Component* inst);
    static void AddStaticCommand(const std::string& cmd, const std::string& description, std::string_view methodName,
                                 ConsoleCommands::Handlers type);
    static void Log(std::string_view) {}
    static void LogWarning(std::string_view) {}
    static void LogError(std::string_view message);

    /// Each of these setters immediately updates `Rows()`.
    void SetCollapsed(bool collapsed) { Change(m_collapsed, collapsed); }
    void SetInfo(bool shown) { Change(mVisibleTypes[0], shown); }
    void SetWarn(bool shown) { Change(mVisibleTypes[1], shown); }
    void SetError(bool shown) { Change(mVisibleTypes[2], shown); }
    void SetFilter(const std::string& filter) { Change(m_filter, LogFilter(filter)); }
    void Reset();
    void ClearLog();

    const Entries& Rows() const { return logShowEntrys; }
    /// Returns the number of recorded messages of a type, including hidden ones. If the list is collapsed, equal
    /// messages count as one.
    int32_t Count(DebugLogType type) const { return mCounts[static_cast<size_t>(type)]; }

    /// The console's main window. Null until the console has started.
    Ref<UIDebugConsole> mainUI;
    DebugConsoleSetting settingConfig;

protected:
    void OnEnable() override;
    void Start() override;
    void OnDisable() override;

private:
    struct SameText {
        size_t operator()(const LogEntry* entry) const;
        bool operator()(const LogEntry* a, const LogEntry* b) const { return *a == *b; }
    };

    template <class T>
    void Change(T& member, const T& value) {
        member = value;
        Reset();
    }
    void ReceivedLog(std::string_view message, std::string_view stack, LogLevel level);
    /// Counts a message, and shows it if it passes the filter.
    void SetReceivedLog(const std::shared_ptr<LogEntry>& entry);
    bool FilterRule(const LogEntry& entry) const;

    ConsoleCommands::Command m_command;
    /// All recorded messages, even hidden ones.
    Entries logEntrys;
    Entries logShowEntrys;
    /// Only used while equal messages are collapsed into one row. Maps each distinct message to the entry shown for it,
    /// or to null if the message is hidden. `logEntrys` keeps these entries alive.
    std::unordered_map<const LogEntry*, LogEntry*, SameText, SameText> sameEntryDic;
    LogFilter m_filter;
    bool m_collapsed = false;
    /// Whether messages of each `DebugLogType` are shown.
    std::array<bool, 3> mVisibleTypes{true, true, true};
    /// Number of recorded messages of each `DebugLogType`.
    std::array<int32_t, 3> mCounts{};
};

}  // namespace Quillory
