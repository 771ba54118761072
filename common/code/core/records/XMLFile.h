#pragma once

#include "common/code/core/BFXMLWriter.h"

#include <string>

// Our XML files. Both functions return an error text for the caller's error record; it is empty on success.
std::string ReadXMLFile(const BFString& path, const char* rootName, BFXMLDocument& document,
                        const char* stopName = nullptr); // see BFXMLDocument::Parse
std::string WriteXMLFile(const BFString& path, BFXMLWriter& document, bool attributesOnLines = true);
