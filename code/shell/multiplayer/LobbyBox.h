#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFString.h"

#include <functional>

// The boxes of games with others. One waits for the network or the online service, or tells how that went; a
// new one ends the old one.
namespace LobbyBox {

void Wait(std::uint32_t text, std::uint16_t owner, std::function<void()> onCancel = {});
void Tell(const BFString& text, std::uint16_t owner);
void TellPortIsTaken(bool inLan, std::uint16_t owner); // by another program, so there is no network
void Close();
void AskPassword(std::uint16_t owner, std::function<void(const BFString&)> onPassword,
                 std::function<void()> onCancel = {}, std::int16_t longest = 16); // of a game
void EnterGame(const BFAddress& host, std::uint16_t owner); // into which the service has let the player

} // namespace LobbyBox
