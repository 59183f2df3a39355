#include "devtools/gm/GmCommands.h"

#include "battle/BattleFacts.h"
#include "battle/FightGame.h"
#include "engine/base/Debug.h"

namespace Quillory::Gm {

Line::Line(std::string_view typed) : mText(LowerCase(std::string(Trim(typed)))) {
    for (const std::string_view word : SplitFields(mText, ' ')) mWords.emplace_back(word);
}

void GmCommand::Run(const Line& line) const {
    if (line.Count() >= words.least && line.Count() <= words.most) return action(line);
    Debug::LogWarning("GM {0}: needs {1}{2} words, not {3}", Trim(name), words.most == words.least ? "" : "at least ",
                      words.least, line.Count());
}

void Interpret(std::string_view typed) {
    const Line line(typed);
    const GmCommand* chosen = nullptr;
    for (const auto table : {LocalCommands(), MessageCommands()}) {
        for (const GmCommand& command : table) {
            const bool longer = !chosen || command.name.size() > chosen->name.size();
            if (longer && line.Whole().starts_with(command.name)) chosen = &command;
        }
    }
    Debug::Log("GM {0}", chosen ? Trim(chosen->name) : "command for the server");
    try {
        chosen ? chosen->Run(line) : PassOn(line);
    } catch (const BadWord& bad) {
        Debug::LogError("GM: '{0}' is no valid number here", bad.word);
    }
}

int64_t LocalPlayerId() {
    const FightGame* battle = GetFightGame();
    return battle ? battle->localPlayerId : 0;
}

}  // namespace Quillory::Gm
