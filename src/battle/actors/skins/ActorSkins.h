#pragma once

#include <span>
#include <string>
#include <vector>

#include "protocol/messages/Forward.h"

namespace Quillory {

// What an actor wears. Ids without a row are skipped.

/// Rows of the tables, which own them. Of two on one body part the later one is worn.
using SkinList = std::vector<const PbProtocol::SkinInfosData*>;

/// Appends the actor's own skins and the chosen ones, then drops those that later ones cover.
void GetFinalSkinData(SkinList& targetSkinData, std::span<const int32_t> sourceSkinData,
                      const PbProtocol::ActorInfosData& actorInfosData, bool isAddHeadDecoration);

void AddDefaultSkin(SkinList& skins, std::span<const int32_t> defaultSkinData);
/// Appends the skins, each behind the one that is bound to it.
void AddSourceSkinAndBindSkin(SkinList& skins, std::span<const int32_t> sourceSkinData);
void ExcludeConflictSkin(SkinList& skins);
/// Adds the avatar's own decoration of the head, unless the list has one.
void AddHeadDecoration(SkinList& skins, const std::string& avatarId);

}  // namespace Quillory
