#pragma once

#include "common/code/core/BFAddress.h"
#include "common/code/core/BFString.h"

#include <functional>

// Dialog boxes of the multiplayer menus. Wait shows a box until Close, Wait or Tell is called.
namespace LobbyBox {

void Wait(std::uint32_t text, std::uint16_t owner, std::function<void()> onCancel = {});
void Tell(const BFString& text, std::uint16_t owner);
void TellPortIsTaken(bool inLan, std::uint16_t owner); // another program uses it, so the network can't start
void Close();
void AskPassword(std::uint16_t owner, std::function<void(const BFString&)> onPassword,
                 std::function<void()> onCancel = {}, std::int16_t longest = 16); // the game's password
void EnterGame(const BFAddress& host, std::uint16_t owner); // once the service has let the player in

} // namespace LobbyBox
