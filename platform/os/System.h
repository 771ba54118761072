#pragma once

#include <cstdint>
#include <string>
#include <string_view>

std::uint64_t GetUsedVirtualMemory(); // in bytes, for the memory log
std::uint64_t GetPhysicalMemory();    // in bytes
std::string GetProgramPath();         // empty when unknown, like the next three
std::string GetProgramFolder();       // ends with '/'
std::string GetCommandLine();
std::string GetUserName();

// The user's language in the low 10 bits (9 English, 12 French, 10 Spanish, 7 German, 16 Italian), its
// country above them (1 is the main one). 0 for any other language.
unsigned GetLanguageId();

// Encrypts passwords for files, as Base64 text. Only this user on this machine has the key.
std::string Protect(std::string_view secret);               // empty when the key can't be saved
bool Unprotect(std::string_view text, std::string& secret); // false unless this user has protected the text

void OpenInEditor(const std::string& path); // does nothing without a desktop
