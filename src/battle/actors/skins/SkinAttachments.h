#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class SceneObject;

/// Attaches pooled objects to a character. `SceneInfoComponent` returns them to their pools; without it, nothing is
/// attached.
namespace SkinAttachments {

using Rows = std::span<const PbProtocol::SkinInfosData* const>;

/// Some skins include additional objects. Attaches these objects to the character's bones. For a teammate, they may
/// have a different material.
void CreateAdditionalSkin(Rows skinDatas, SceneObject& root, bool isFriend);
/// Some sets of skins have special effects. Attaches the effects of each set that is complete in `skinDatas`.
void CreateSuitSkinGfx(SceneObject& root, Rows skinDatas);

}  // namespace SkinAttachments

}  // namespace Quillory
