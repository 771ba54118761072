/*
 * Parses a stream into an owned tag tree and looks up its root.
 */
#include "common/code/core/BFXMLDocument.h"

#include "common/code/core/BFXMLParser.h"

bool BFXMLDocument::Parse(std::istream& in, const char* stopName)
{
    BFXMLParser parser(in, stopName);
    // Replaces the old tree even when parsing fails.
    mRoot = parser.Parse();
    mErrorText = parser.GetErrorText();
    return mErrorText.IsEmpty();
}

const BFXMLTag* BFXMLDocument::GetRootTag(const char* name) const
{
    return mRoot && mRoot->GetName() == name ? mRoot.get() : nullptr;
}
