#pragma once

#include "common/code/core/BFString.h"

#include <filesystem>
#include <string_view>
#include <vector>

class BFXMLDocument;
class BFXMLTag;

// Each function makes a part of the sample data; Main.cpp calls them in turn. They read their sources below
// "from" and write their files below "to"; on failure they print the reason and return false.
struct DataFolders {
    std::filesystem::path from; // assets/
    std::filesystem::path to;   // data/
};

bool CopyTexts(const DataFolders& folders);
bool MakePictures(const DataFolders& folders);
bool MakeSounds(const DataFolders& folders);
bool MakeInterface(const DataFolders& folders);
bool MakeModels(const DataFolders& folders);
bool MakePeople(const DataFolders& folders);
bool MakeHeads(const DataFolders& folders);
bool MakeGear(const DataFolders& folders);  // hair, hats and glasses for players' own characters
bool MakeCloth(const DataFolders& folders); // flags and ropes
bool MakeMotions(const DataFolders& folders);
bool MakeFirstPerson(const DataFolders& folders); // the player's own arms and weapons
bool MakeMaps(const DataFolders& folders);
bool MakeEffects(const DataFolders& folders);
bool MakeScripts(const DataFolders& folders); // mission scripts
bool ListDigests(const DataFolders& folders); // checksums of the equipment files

// Helpers for the parts.

inline std::filesystem::path GetModsFolder(const DataFolders& folders) // beside data/
{
    return folders.to.parent_path() / "mods";
}

// Returns null and prints the reason if the source can't be read.
const BFXMLTag* ParseSource(const std::filesystem::path& path, const char* rootName, BFXMLDocument& document);
// Returns "normal" if the tag lacks the attribute.
BFString GetText(const BFXMLTag& tag, const char* attribute, const BFString& normal = {});
std::vector<BFString> Split(const BFString& text, char separator);
// Leaves a file that already has this content untouched, so that the game's cached copies remain valid.
bool WriteDataFile(const std::filesystem::path& path, std::string_view content);
