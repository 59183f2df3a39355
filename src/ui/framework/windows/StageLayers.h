#pragma once

namespace Quillory {

/// Makes the UI camera render the layers for a battle or those for the lobby.
void SetStageCameraMask(bool inBattle);

}  // namespace Quillory
