#pragma once

#include "common/code/core/BFString.h"

#include <functional>

// The one box that waits for the network or the online service, or tells how that went. A new one ends the
// old one.
namespace LobbyBox {

void Wait(std::uint32_t text, std::uint16_t owner, std::function<void()> onCancel = {});
void Tell(const BFString& text, std::uint16_t owner, std::function<void()> onClose = {});
void Close();

} // namespace LobbyBox
