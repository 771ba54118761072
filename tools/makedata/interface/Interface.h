#pragma once

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Parts.h"

#include <sstream>
#include <vector>

// The files of data/shell/, each with a source of its own.
bool MakeShell(const DataFolders& folders);   // the tree of components
bool MakeStrings(const DataFolders& folders); // the texts of all languages
bool MakeFonts(const DataFolders& folders);
bool MakeBackgrounds(const DataFolders& folders); // the pictures behind the menus

// Puts together what several sources describe, with all that they repeat; see shell.xml.
void AddSource(BFXMLTag& all, const BFXMLTag& source);
// Replaces the templates that the source defines wherever they are used.
BFXMLTagPtr ExpandTemplates(const BFXMLTag& source);

std::string MakeImage(std::uint32_t width, std::uint32_t height,
                      const std::vector<std::uint32_t>& argb); // .bfb
