#pragma once

#include <deque>

#include "protocol/messages/Enums.h"
#include "testserver/Room.h"

namespace Quillory::TestServing {

/// Manages the players' skills and items ("parts") in the monster mode. Offers new ones, chooses the results of the
/// lucky wheel, and adds the buffs of the chosen parts. Sends each player only one offer at a time.
class PartOffers {
public:
    /// The level that is sent with an offered skill. It means different things in the two versions of the monster mode:
    /// with `Gained`, the number of levels that the player would gain; with `Owned`, the level that the player already
    /// has.
    enum class Level { Gained, Owned };

    PartOffers(Room& room, Level offeredLevel) : mRoom(room), mLevelMeaning(offeredLevel) {}

    void Offer(const Actor& player) { QueueOffer(player, PbProtocol::EPVESkillChooseType_LevelUp); }
    void SpinWheel(const Actor& player) { QueueOffer(player, PbProtocol::EPVESkillChooseType_LuckyWheel); }
    /// Returns whether the player still has to choose from an offer, or to confirm a result of the lucky wheel.
    bool HasOpenOffer(int32_t actor) const;
    /// Returns whether the message was handled.
    bool OnMessage(Player& player, int32_t id, std::string_view body);
    /// Gives the player all skills and items in the current offer, as a reward for watching an advert.
    void GiveAll(Actor& player);
    /// After a reconnect, sends the player's skills and items again, and the current offer if the player hasn't chosen
    /// yet.
    void Resend(const Actor& player);

private:
    struct PlayerParts {
        /// Levels of the skills and items that the player has.
        std::map<int32_t, int32_t> owned;
        /// Types of the offers that the player hasn't answered yet. The first one has been sent, and is stored in
        /// `currentOffer`.
        std::deque<int32_t> pendingTypes;
        PbProtocol::Battle2CChooseSkillNotify currentOffer;
        /// Counts the skills and items that were considered for earlier offers, so that the next offer starts with
        /// others.
        size_t nextPart = 0;
    };

    void QueueOffer(const Actor& player, int32_t kind);
    void SendNextOffer(const Actor& player);
    std::vector<int32_t> ChooseParts(PlayerParts& parts, size_t count) const;
    void OnAnswer(Actor& player, const PbProtocol::C2BattlePassiveSkillChooseReq& answer, bool givesAll);
    void Give(Actor& player, int32_t part);
    void SendOwned(const Actor& player);

    Room& mRoom;
    const Level mLevelMeaning;
    /// The players' skills, items and offers, by actor.
    std::map<int32_t, PlayerParts> mPlayerParts;
    int64_t mLastStamp = 0;
};

}  // namespace Quillory::TestServing
