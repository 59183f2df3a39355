#pragma once

namespace Quillory {

/// Whether the caller runs on the thread that runs the game.
bool OnMainThread();

/// Makes the calling thread the game's; the first thread that asks is it until then.
void ClaimMainThread();

}  // namespace Quillory
