#include "devtools/gm/GmCommands.h"

#include "battle/BattleHelpers.h"
#include "battle/FightGame.h"
#include "engine/base/Debug.h"

namespace Quillory::Gm {

Line::Line(std::string_view typed) : mText(LowerCase(std::string(Trim(typed)))) {
    for (const std::string_view word : SplitFields(mText, ' ')) mWords.emplace_back(word);
}

void GmCommand::Run(const Line& line) const {
    if (line.Count() >= words.min && line.Count() <= words.max) return action(line);
    Debug::LogWarning("GM {0}: needs {1}{2} words, not {3}", Trim(name), words.max == words.min ? "" : "at least ",
                      words.min, line.Count());
}

void Interpret(std::string_view typed) {
    const Line line(typed);
    // Several commands can match, because the name of one may be the start of another's. The longest name wins.
    const GmCommand* chosen = nullptr;
    for (const auto table : {LocalCommands(), MessageCommands()}) {
        for (const GmCommand& command : table) {
            const bool isLonger = !chosen || command.name.size() > chosen->name.size();
            if (isLonger && line.FullText().starts_with(command.name)) chosen = &command;
        }
    }
    // The name is trimmed because some end with a space, so that they don't match longer words.
    Debug::Log("GM {0}", chosen ? Trim(chosen->name) : "command for the server");
    try {
        if (chosen) chosen->Run(line);
        else SendToServer(line);
    } catch (const InvalidNumber& bad) {
        Debug::LogError("GM: '{0}' isn't a valid number", bad.word);
    }
}

int64_t LocalPlayerId() {
    const FightGame* battle = GetFightGame();
    return battle ? battle->localPlayerId : 0;
}

}  // namespace Quillory::Gm
