/*
 * Reads and writes the wound data as XML through one table, which also holds the wording for
 * unknown elements.
 */
#include "code/data/CombatModelFile.h"

static constexpr Form<CombatModelFile> kFile = {
    .elements{{"GlobalData", Into<&CombatModelFile::mWounds>}},
    .unknown{.method = "CombatModelFile::Load", .element = "Invalid XML tag: "},
};

void CombatModelFile::ParseXML(const BFXMLTag& root)
{
    kFile.ParseXML(*this, root);
}

void CombatModelFile::WriteXML(BFXMLTag& root) const
{
    kFile.WriteXML(*this, root);
}
