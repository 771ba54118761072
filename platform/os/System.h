#pragma once

#include <cstdint>
#include <string>
#include <string_view>

std::uint64_t GetUsedVirtualMemory(); // in bytes, for the memory log
std::uint64_t GetPhysicalMemory();    // in bytes
std::string GetProgramPath();         // of the running program; these texts are empty when unknown
std::string GetProgramFolder();       // where it lies, with a '/' at the end
std::string GetCommandLine();
std::string GetUserName();

// The user's language: its number in the low 10 bits (9 English, 12 French, 10 Spanish, 7 German, 16
// Italian), above them its country (1 the main one). 0 for any other language.
unsigned GetLanguageId();

// Passwords in files: encrypted with a key that only this user of this machine has, as Base64 text.
std::string Protect(std::string_view secret);               // empty when the key can't be kept
bool Unprotect(std::string_view text, std::string& secret); // false: not a text that this user protected

void OpenInEditor(const std::string& path); // does nothing without a desktop
