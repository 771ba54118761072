#pragma once

#include "common/code/core/BFString.h"

#include <functional>
#include <iosfwd>

// Reads an interface file, given its full path. Returns false and records an error if the file can't be
// opened or is damaged, which the reader reports by failing the stream.
bool ReadInterfaceFile(const BFString& path, std::string_view method,
                       const std::function<void(std::istream& in)>& read);
