#pragma once

#include "common/code/core/BFXMLTag.h"

#include <iosfwd>

// A tree of tags, read from a stream or built by a BFXMLWriter. Each document owns its tags, so any number of
// documents can be open at a time.
class BFXMLDocument {
public:
    BFXMLDocument() = default;

    // Reads one element with its content. With a stop name, reading ends successfully at the first element of
    // that name. The stream's position is undefined afterwards, as it is read in blocks.
    bool Parse(std::istream& in, const char* stopName = nullptr);
    const BFString& GetErrorText() const { return mErrorText; } // why Parse failed

    BFXMLTag* GetRoot() { return mRoot.get(); }
    const BFXMLTag* GetRootTag(const char* name) const; // null when the root has another name

protected:
    explicit BFXMLDocument(const BFString& rootName) : mRoot(BFXMLTag::Create(rootName)) {}

private:
    BFXMLTagPtr mRoot;
    BFString mErrorText;
};
