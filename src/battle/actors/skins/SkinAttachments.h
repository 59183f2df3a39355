#pragma once

#include <span>

#include "protocol/messages/Forward.h"

namespace Quillory {

class SceneObject;

/// Attaches pooled objects to a character. `SceneInfoComponent` returns them to their pools; without it, nothing is
/// attached.
namespace SkinAttachments {

using Rows = std::span<const PbProtocol::SkinInfosData* const>;

/// Attaches the objects of these skins to the character's bones. A teammate's objects may have a different material.
void CreateAdditionalSkin(Rows skinDatas, SceneObject& root, bool isFriend);
/// Attaches the effects of all suits whose skins are all in `skinDatas`.
void CreateSuitSkinGfx(SceneObject& root, Rows skinDatas);

}  // namespace SkinAttachments

}  // namespace Quillory
