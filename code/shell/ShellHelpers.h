#pragma once

#include <optional>
#include <string>
#include <string_view>

class BFContainer;
class BFComponent;
class BFDialogBox;
class BFString;

// Small things that several screens need.

bool CreateFolder(const std::string& path);     // false also when it is there already
bool DeleteFileAtPath(const std::string& path); // no folder

// Where the pattern first begins, whatever the capitals; an empty one is nowhere.
std::optional<std::size_t> FindNoCase(std::string_view text, std::string_view pattern);
std::string RatingText(int count); // signs of the shell's font, in six places

bool IsHUDShown();
BFComponent*
GetHUDGrandchild(std::uint32_t child); // the first part of one of the HUD's children; may be null
void HideOverlays();                   // the texts and lines over a mission
BFDialogBox* ShowWaitBox(const BFString& text, std::uint16_t owner); // null when the shell file lacks it
