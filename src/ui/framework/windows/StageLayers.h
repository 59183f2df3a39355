#pragma once

namespace Quillory {

/// Lets the camera of the windows see the layers of a battle, or those of the lobby.
void SetStageCameraMask(bool inBattle);

}  // namespace Quillory
