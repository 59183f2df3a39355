/*
 * Collects log messages and prepares the rows for the console's main window. An enabled console
 * receives messages from `Debug`; `ReceivedLog` stores them in `logEntrys`, and `SetReceivedLog`
 * counts them and adds those that pass `FilterRule` to `logShowEntrys`. The counts and rows derive
 * from `logEntrys`, so `Reset` can rebuild them. The static functions for commands and errors use
 * the first console that was enabled, and do nothing without one.
 */
#include "devtools/console/DebugConsole.h"

#include "devtools/console/UIDebugConsole.h"
#include "engine/base/Runtime.h"
#include "engine/content/Resources.h"

namespace Quillory {

namespace {

struct FirstConsole {
    Ref<DebugConsole> instance;
};

DebugLogType ULTToDLT(LogLevel level) {
    if (level == LogLevel::Log) return DebugLogType::Log;
    return level == LogLevel::Warning ? DebugLogType::Warning : DebugLogType::Error;
}

}  // namespace

DebugConsole* DebugConsole::instance() {
    return Runtime::State<FirstConsole>().instance.Get();
}

void DebugConsole::ExecuteCommand(const std::string& line) {
    if (const DebugConsole* console = instance()) console->m_command.Execute(line);
}

void DebugConsole::AddCommand(const std::string& cmd, const std::string& description, std::string_view methodName,
                              ConsoleCommands::Handlers type, Component* inst) {
    if (DebugConsole* console = instance()) console->m_command.AddCommand(cmd, description, methodName, type, inst);
}

void DebugConsole::AddStaticCommand(const std::string& cmd, const std::string& description, std::string_view methodName,
                                    ConsoleCommands::Handlers type) {
    AddCommand(cmd, description, methodName, type, nullptr);
}

void DebugConsole::LogError(std::string_view message) {
    if (instance()) Debug::LogError(message);
}

void DebugConsole::OnEnable() {
    Debug::Subscribe(Bind<&DebugConsole::ReceivedLog>(this));
    // Another console also receives messages, but commands keep going to the first one.
    if (instance()) return;
    Runtime::State<FirstConsole>().instance = this;
    Object().DontDestroyOnLoad();
}

// `instance` stays set, so commands still reach a console that is only disabled. The binding must
// name the same object and method as in `OnEnable`.
void DebugConsole::OnDisable() {
    Debug::Unsubscribe(Bind<&DebugConsole::ReceivedLog>(this));
}

void DebugConsole::Start() {
    const std::string name = "DebugConsoleSetting";
    if (const auto text = Resources::Text(name)) {
        // If the text can't be read as settings, the current ones stay.
        settingConfig = ReadRecord<DebugConsoleSetting>(*text, name).value_or(settingConfig);
    }
    UIDebugConsole& window = ConsoleWindow::Make<UIDebugConsole>(*this, "panel", "Window - DebugConsole");
    window.Show();
    // `ReceivedLog` ignores messages until this is set, so those logged while the window is being
    // built don't reach it half finished.
    mainUI = &window;
}

void DebugConsole::ReceivedLog(std::string_view message, std::string_view stack, LogLevel level) {
    if (!mainUI) return;
    // The entry outlives this call, so it copies the texts, which the views don't own.
    logEntrys.push_back(
        std::make_shared<LogEntry>(LogEntry{ULTToDLT(level), std::string(message), std::string(stack)}));
    SetReceivedLog(logEntrys.back());
    mainUI->Refresh();
}

void DebugConsole::SetReceivedLog(const std::shared_ptr<LogEntry>& entry) {
    int32_t& count = mCounts[static_cast<size_t>(entry->logType)];
    if (!m_collapsed) {
        ++count;
        if (FilterRule(*entry)) logShowEntrys.push_back(entry);
        return;
    }

    // Messages with the same text share one row, which shows how many they are. They also count as one.
    const auto [place, isNew] = sameEntryDic.try_emplace(entry.get());
    if (isNew) ++count;
    // A reference, so that the assignment below is stored in the map. It is null as long as no
    // message with this text has been shown.
    LogEntry*& shownEntry = place->second;
    if (shownEntry) {
        ++shownEntry->logCount;
    } else if (FilterRule(*entry)) {
        // This is the first message with this text, or those before it were of a hidden type.
        shownEntry = entry.get();
        logShowEntrys.push_back(entry);
    }
}

bool DebugConsole::FilterRule(const LogEntry& entry) const {
    return mVisibleTypes[static_cast<size_t>(entry.logType)] && m_filter.Matches(entry.logContent);
}

// Replays the stored messages in their order, as if the present filter and mode had applied from
// the start. Each entry is reset just before its turn; equal ones that follow then add to its
// `logCount`.
void DebugConsole::Reset() {
    mCounts = {};
    logShowEntrys.clear();
    sameEntryDic.clear();
    for (const auto& entry : logEntrys) {
        entry->Reset();
        SetReceivedLog(entry);
    }
    if (mainUI) mainUI->Refresh();
}

void DebugConsole::ClearLog() {
    logEntrys.clear();
    // Also drops the counts, the rows and the map's pointers to the removed entries, and refreshes
    // the window.
    Reset();
}

// Combines message and stack, so the same message from two places normally gets two rows. Entries
// that compare as equal must have the same hash, so the comparison has to cover both texts.
// Multiplying between the two makes their order matter, and overflow merely wraps around.
size_t DebugConsole::SameText::operator()(const LogEntry* entry) const {
    const std::hash<std::string> hash;
    return (17 * 23 + hash(entry->logContent)) * 23 + hash(entry->stackContent);
}

}  // namespace Quillory
