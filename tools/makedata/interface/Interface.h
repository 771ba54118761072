#pragma once

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Parts.h"

#include <sstream>
#include <vector>

// Each writes a part of data/shell/ from a source of its own.
bool MakeShell(const DataFolders& folders);   // the tree of UI components
bool MakeStrings(const DataFolders& folders); // the texts of all languages
bool MakeFonts(const DataFolders& folders);
bool MakeBackgrounds(const DataFolders& folders); // the pictures behind the menus

// Adds what another source describes, with its repeated elements written out; see shell.xml.
void AddSource(BFXMLTag& all, const BFXMLTag& source);
// Expands the source's templates wherever they are used.
BFXMLTagPtr ExpandTemplates(const BFXMLTag& source);

std::string MakeImage(std::uint32_t width, std::uint32_t height,
                      const std::vector<std::uint32_t>& argb); // a .bfb file
