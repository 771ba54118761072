#include "common/code/core/BFIPList.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/os/Files.h"
#include "platform/os/Latin1.h"

#include <array>
#include <cstdint>
#include <cstdlib>
#include <fstream>
#include <optional>
#include <sstream>
#include <vector>

// A tree with one level for each octet of an address.
class BFIPListImpl {
public:
    void Add(std::string_view text);
    bool Contains(std::string_view text) const;
    bool Load(const std::string& path);
    void Save(const std::string& path) const;

private:
    using Pattern = std::array<std::optional<std::uint8_t>, 4>; // empty: any value, here and in later octets
    struct Node {
        bool isPattern = false;                      // all addresses below this node match
        std::vector<std::unique_ptr<Node>> children; // empty, or one for each octet value
    };

    static bool ParsePattern(std::string_view text, Pattern& pattern);
    static void AppendLines(std::string& text, const Node& node, const std::string& octets, int level);

    Node mRoot;
};

bool BFIPListImpl::ParsePattern(std::string_view text, Pattern& pattern)
{
    if (text.size() > 15) {
        return false;
    }
    pattern = {};
    std::size_t count = 0;
    bool any = false;
    while (true) {
        text.remove_prefix(std::min(text.find_first_not_of('.'), text.size())); // empty pieces do not count
        if (text.empty()) {
            return count > 0; // an empty line must not match every address
        }
        const std::string octet(text.substr(0, text.find('.')));
        text.remove_prefix(octet.size());
        const long value = std::atol(octet.c_str());
        if (count == pattern.size() || value < 0 || value > 255) {
            return false;
        }
        any = any || octet.front() == '*';
        if (!any) {
            pattern[count] = std::uint8_t(value);
        }
        ++count;
    }
}

void BFIPListImpl::Add(std::string_view text)
{
    Pattern pattern;
    if (!ParsePattern(text, pattern)) {
        return;
    }
    Node* node = &mRoot;
    for (const auto octet : pattern) {
        if (!octet) {
            break;
        }
        node->children.resize(256);
        std::unique_ptr<Node>& child = node->children[*octet];
        if (!child) {
            child = std::make_unique<Node>();
        }
        node = child.get();
    }
    node->isPattern = true;
}

bool BFIPListImpl::Contains(std::string_view text) const
{
    Pattern address;
    if (!ParsePattern(text, address)) {
        return false;
    }
    const Node* node = &mRoot;
    for (const auto octet : address) {
        if (node->isPattern || !octet || node->children.empty() || !node->children[*octet]) {
            break;
        }
        node = node->children[*octet].get();
    }
    return node->isPattern;
}

bool BFIPListImpl::Load(const std::string& path)
{
    if (!std::ifstream(FindRealPath(path))) {
        BFErrorRecord("BFIPListImpl::Load", 355) << "Could not open file " << path << '\n';
        return false;
    }
    std::istringstream in(FromEditor(LoadFile(path)));
    for (std::string line; std::getline(in, line) && line.size() <= 255;) {
        if (line.ends_with('\r')) { // a Windows line end
            line.pop_back();
        }
        Add(line);
    }
    return true;
}

void BFIPListImpl::Save(const std::string& path) const
{
    std::string text;
    AppendLines(text, mRoot, "", 0);
    if (!SaveFile(path, text)) {
        BFErrorRecord("BFIPListImpl::Save", 267) << "Could not open file " << path << '\n';
    }
}

void BFIPListImpl::AppendLines(std::string& text, const Node& node, const std::string& octets, int level)
{
    const std::string prefix = level == 0 ? octets : octets + '.';
    if (node.isPattern) { // covers all longer patterns
        text += (level < 4 ? prefix + '*' : octets) + '\n';
        return;
    }
    for (std::size_t octet = 0; octet < node.children.size(); ++octet) {
        if (node.children[octet]) {
            AppendLines(text, *node.children[octet], prefix + std::to_string(octet), level + 1);
        }
    }
}

BFIPList::BFIPList() : mImpl(std::make_unique<BFIPListImpl>()) {}
BFIPList::~BFIPList() = default;
void BFIPList::Add(std::string_view pattern)
{
    mImpl->Add(pattern);
}
bool BFIPList::Contains(std::string_view address) const
{
    return mImpl->Contains(address);
}
bool BFIPList::Load(const std::string& path)
{
    return mImpl->Load(path);
}
void BFIPList::Save(const std::string& path) const
{
    mImpl->Save(path);
}
