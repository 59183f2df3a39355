#pragma once

#include <string>

#include "engine/content/FieldList.h"
#include "engine/math/Color.h"

namespace Quillory {

enum class DebugLogType { Log, Warning, Error };

/// A log message. Two entries are equal if their texts and stacks are equal, even if their types differ.
struct LogEntry {
    DebugLogType logType = DebugLogType::Log;
    std::string logContent;
    std::string stackContent;
    /// Number of equal messages that this entry represents in the list.
    int32_t logCount = 1;
    bool selected = false;

    void Reset() {
        logCount = 1;
        selected = false;
    }
    std::string ToString() const { return logContent + "\n\n" + stackContent; }
    bool operator==(const LogEntry& other) const {
        return logContent == other.logContent && stackContent == other.stackContent;
    }
};

/// Settings of the console. Changes are lost when the game quits.
struct DebugConsoleSetting {
    static constexpr Color32 LIST_FONT_COLOR[] = {{167, 167, 167}, {255, 255, 255}, {255, 189, 23}, {243, 65, 80},
                                                  {168, 57, 186},  {255, 146, 58},  {2, 189, 91},   {55, 71, 85},
                                                  {31, 159, 194},  {7, 140, 228},   {29, 29, 29},   {2, 188, 189}};

    bool defaultMinimize = true;
    bool transparent = false;
    /// Whether touches pass through the list.
    bool touch = false;
    /// Whether tapping an entry opens it in a separate window.
    bool single = false;
    int32_t listFontColorIndex = 0;
    FIELDS(DebugConsoleSetting, defaultMinimize, transparent, touch, single, listFontColorIndex)

    Color listFontColor() const {
        return LIST_FONT_COLOR[std::clamp<int32_t>(listFontColorIndex, 0, std::size(LIST_FONT_COLOR) - 1)].ToColor();
    }
};

}  // namespace Quillory
