/*
 * Builds and releases XML tags, which come from one shared pool. The children of a tag form a
 * singly linked list that the tag owns through raw pointers, with BFXMLTagPtr owning a tag until
 * AddChild takes it over. Releasing a tag flattens its whole tree into one list and returns the
 * tags one by one, each cleared for its next use.
 */
#include "common/code/core/BFXMLTag.h"

#include "common/code/core/BFMemoryPool.h"
#include "common/code/core/BFText.h"

#include <iterator>
#include <utility>

namespace {

// Never destroyed, so that a document in a static object can still return its tags.
BFMemoryPool<BFXMLTag>& GetTagPool()
{
    static auto* const pool = new BFMemoryPool<BFXMLTag>(256, 4, 1, "XMLTags");
    return *pool;
}

} // namespace

void BFXMLTagReturn::operator()(BFXMLTag* tag) const
{
    // Children move into the sibling list behind their parent, so that deep nesting needs no recursion.
    while (tag) {
        // For a tag A with children B and C and a next sibling D, the list becomes A, B, C, D.
        // Clearing mFirstChild matters: otherwise Clear would release the children a second time.
        if (tag->mFirstChild) {
            tag->mLastChild->mNextSibling = std::exchange(tag->mNextSibling, tag->mFirstChild);
            tag->mFirstChild = nullptr;
        }
        // The link has to be read before Free, after which the tag belongs to the pool.
        BFXMLTag* const next = std::exchange(tag->mNextSibling, nullptr);
        tag->Clear();
        GetTagPool().Free(tag);
        tag = next;
    }
}

BFXMLTagPtr BFXMLTag::Create(const BFString& name)
{
    BFXMLTagPtr tag(GetTagPool().Allocate());
    tag->mName = name;
    return tag;
}

BFXMLTagPtr BFXMLTag::CreateWithValue(const BFString& name, const BFString& text)
{
    BFXMLTagPtr tag = Create(name);
    tag->SetValue(text);
    return tag;
}

BFXMLTagPtr BFXMLTag::CreateWithInt(const BFString& name, int number)
{
    return CreateWithValue(name, std::to_string(number));
}

BFXMLTagPtr BFXMLTag::CreateWithBool(const BFString& name, bool flag)
{
    return CreateWithValue(name, flag ? "TRUE" : "FALSE");
}

bool BFXMLTag::GetAttribute(const char* name, BFString& value) const
{
    // If no name matches, value keeps what the caller put there.
    for (const BFXMLAttribute& attribute : mAttributes) {
        if (attribute.mName == name) {
            value = attribute.mValue;
            return true;
        }
    }
    return false;
}

std::uint32_t BFXMLTag::GetChildCount() const
{
    // Walks the whole list, so the cost grows with the number of children.
    return std::uint32_t(std::distance(Children().begin(), Children().end()));
}

BFXMLTag& BFXMLTag::AddChild(BFXMLTagPtr child)
{
    // Refers to the pointer that ends the list: the last child's link, or mFirstChild if there are
    // no children yet. The child must not be null, as it's dereferenced on return.
    BFXMLTag*& end = mLastChild ? mLastChild->mNextSibling : mFirstChild;
    end = child.release();
    mLastChild = end;
    return *mLastChild;
}

void BFXMLTag::AddAttribute(BFString name, BFString value)
{
    // A full array of 10 grows to 20, then 40. Doubling zero would gain nothing, so an empty array
    // is left to Append.
    if (const std::uint32_t count = mAttributes.GetSize(); count > 0 && count == mAttributes.GetCapacity()) {
        mAttributes.SetCapacity(2 * count); // steps of 10 would take minutes for some damaged files
    }
    mAttributes.Append({std::move(name), std::move(value)});
}

void BFXMLTag::AddAttributeInt(const BFString& name, int value)
{
    AddAttribute(name, std::to_string(value));
}

void BFXMLTag::AddAttributeFloat(const BFString& name, float value)
{
    AddAttribute(name, PrintFloat(value));
}

void BFXMLTag::Clear()
{
    // Releases all the children in one call, because the deleter follows the sibling links. The
    // tag's own mNextSibling isn't touched, so it stays in its parent's list.
    BFXMLTagReturn()(std::exchange(mFirstChild, nullptr));
    mLastChild = nullptr;
    mName.Clear();
    mValue.Clear();
    if (!mAttributes.IsEmpty()) {
        mAttributes.SetSize(0); // keeps its capacity for the next use of the tag
    }
}
