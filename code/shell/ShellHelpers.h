#pragma once

#include "common/code/ui/BFStrMgr.h"

#include <functional>
#include <string>

class BFComponent;

bool DeleteFileAtPath(const std::string& path); // fails for folders

// Shows a message box about a file that couldn't be read, written or deleted.
enum class FileFailure : std::uint32_t { CannotRead = TextId(103, 341), CannotWrite, CannotDelete };
void TellFileFailure(FileFailure what, const BFString& file, std::uint16_t owner);

void AskToLoseChanges(std::uint16_t owner, std::function<void()> onYes);

std::string RatingText(int count); // stars in the shell's font, padded to the width of six

// A check box is a button that stays selected.
bool IsTicked(const BFComponent& box);
void SetTicked(BFComponent& box, bool on);
