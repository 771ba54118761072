#include "common/code/core/BFStreamable.h"

#include <ostream>

void BFStreamable::ReadBin(std::istream&) {}

void BFStreamable::WriteBin(std::ostream&) const {}

void BFStreamable::Print(std::ostream& out) const
{
    out << "BFStreamable" << std::endl;
}
