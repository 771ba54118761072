#pragma once

#include "common/code/core/BFString.h"

#include <functional>
#include <iosfwd>

// Reads one of the interface's files; the path is a full one. False, with a record that names the file, when
// it can't be opened or the reader leaves the stream failed: then it is damaged.
bool ReadInterfaceFile(const BFString& path, std::string_view method,
                       const std::function<void(std::istream& in)>& read);
