#pragma once

#include <string>

class BFComponent;

// Small things that several screens need.

bool DeleteFileAtPath(const std::string& path); // no folder
std::string RatingText(int count);              // signs of the shell's font, in six places

// Boxes to tick are buttons that stay selected.
bool IsTicked(const BFComponent& box);
void SetTicked(BFComponent& box, bool on);
