#pragma once

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Parts.h"

#include <sstream>

// The files of data/shell/, each with a source of its own.
bool MakeShell(const DataFolders& folders);   // the tree of components
bool MakeStrings(const DataFolders& folders); // the texts of all languages
bool MakeFonts(const DataFolders& folders);
bool MakeBackgrounds(const DataFolders& folders); // the pictures behind the menus

BFString GetText(const BFXMLTag& tag, const char* attribute, const char* normal = "");
// Replaces the templates that the source defines wherever they are used; see shell.xml.
BFXMLTagPtr ExpandTemplates(const BFXMLTag& source);

std::string MakeImage(std::uint32_t width, std::uint32_t height,
                      const std::vector<std::uint32_t>& argb); // .bfb
