#pragma once

#include <span>
#include <string>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

// The skins that an actor wears. IDs without a table row are skipped.

/// Rows of the table SkinInfos. If two skins in the list cover the same body part, the actor wears the later one.
using SkinList = std::vector<const PbProtocol::SkinInfosData*>;

/// Appends the actor's default skins and `sourceSkinData`, then removes skins that are covered by later ones.
void GetFinalSkinData(SkinList& targetSkinData, std::span<const int32_t> sourceSkinData,
                      const PbProtocol::ActorInfosData& actorInfosData, bool isAddHeadDecoration);

void AddDefaultSkin(SkinList& skins, std::span<const int32_t> defaultSkinData);
/// Appends the skins. If a skin's `binds_parts` lists other skins, the first of them is appended before the skin.
void AddSourceSkinAndBindSkin(SkinList& skins, std::span<const int32_t> sourceSkinData);
void ExcludeConflictSkin(SkinList& skins);
/// Adds the avatar's default head decoration, unless `skins` already contains a head decoration.
void AddHeadDecoration(SkinList& skins, const std::string& avatarId);

}  // namespace Quillory
