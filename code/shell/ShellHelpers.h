#pragma once

#include "common/code/ui/BFStrMgr.h"

#include <functional>
#include <string>

class BFComponent;

// Small things that several screens need.

bool DeleteFileAtPath(const std::string& path); // no folder

// In a box: what didn't work with a file of the player.
enum class FileFailure : std::uint32_t { CannotRead = TextId(103, 341), CannotWrite, CannotDelete };
void TellFileFailure(FileFailure what, const BFString& file, std::uint16_t owner);

void AskToLoseChanges(std::uint16_t owner, std::function<void()> onYes); // that were not saved

std::string RatingText(int count); // signs of the shell's font, in six places

// Boxes to tick are buttons that stay selected.
bool IsTicked(const BFComponent& box);
void SetTicked(BFComponent& box, bool on);
