#pragma once

#include "common/code/core/BFString.h"

#include <filesystem>
#include <string_view>
#include <vector>

class BFXMLDocument;
class BFXMLTag;

// The parts of the sample data, which Main.cpp makes one after the other. Each reads its sources below "from"
// and writes its files below "to"; false, with the reason on the error output, when it can't.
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
bool MakeGear(const DataFolders& folders);  // what they may wear over their clothes
bool MakeCloth(const DataFolders& folders); // flags and ropes
bool MakeMotions(const DataFolders& folders);
bool MakeFirstPerson(const DataFolders& folders); // what players see of themselves
bool MakeMaps(const DataFolders& folders);
bool MakeEffects(const DataFolders& folders);
bool MakeScripts(const DataFolders& folders); // of the missions
bool ListDigests(const DataFolders& folders); // of what the others have made

// For the parts.

inline std::filesystem::path GetModsFolder(const DataFolders& folders) // beside data/
{
    return folders.to.parent_path() / "mods";
}

// Null, with the reason on the error output, when the source can't be read.
const BFXMLTag* ParseSource(const std::filesystem::path& path, const char* rootName, BFXMLDocument& document);
// What an attribute says; the normal text when the tag has none.
BFString GetText(const BFXMLTag& tag, const char* attribute, const BFString& normal = {});
std::vector<BFString> Split(const BFString& text, char separator);
// A file that already holds the content stays as it is, so the game's own copies remain valid.
bool WriteDataFile(const std::filesystem::path& path, std::string_view content);
