/*
 * Defines the element tree that XML is read into and written from. A tag is created as a
 * BFXMLTagPtr, filled through its setters, and then handed to a parent with AddChild, which
 * returns a reference for further filling. From then on the parent owns it, and releasing the root
 * releases everything below. Readers walk the children through ChildRange or the sibling pointers,
 * both of which give const access only.
 */
#pragma once

#include "common/code/core/BFArray.h"
#include "common/code/core/BFString.h"

#include <cstddef>
#include <memory>

struct BFXMLAttribute {
    BFString mName;
    BFString mValue;
};
template <> inline constexpr std::uint32_t kBFElementSize<BFXMLAttribute> = 8;

class BFXMLTag;
template <> inline constexpr std::uint32_t kBFElementSize<BFXMLTag> = 36;

// Returns a tag and everything below it to the tag pool.
struct BFXMLTagReturn {
    // Also releases the siblings that follow the tag. A tag held by a BFXMLTagPtr should therefore
    // not be linked into a list.
    void operator()(BFXMLTag* tag) const;
};
using BFXMLTagPtr = std::unique_ptr<BFXMLTag, BFXMLTagReturn>;

// An XML element: a name, attributes in order, and either children or a text.
//   BFXMLTag& sound = root.AddChild(BFXMLTag::Create("Sound"));
//   sound.AddAttributeInt("volume", 7);
class BFXMLTag {
public:
    class ChildRange;

    BFXMLTag() = default; // for the pool; everything else uses Create
    BFXMLTag(const BFXMLTag&) = delete;
    BFXMLTag& operator=(const BFXMLTag&) = delete;

    static BFXMLTagPtr Create(const BFString& name = {});
    static BFXMLTagPtr New(const BFString& name = {}) { return Create(name); }
    static BFXMLTagPtr CreateWithValue(const BFString& name, const BFString& text);
    static BFXMLTagPtr CreateWithInt(const BFString& name, int number);
    static BFXMLTagPtr CreateWithBool(const BFString& name, bool flag); // "TRUE" or "FALSE"

    const BFString& GetName() const { return mName; }
    const BFString& GetValue() const { return mValue; }
    const BFArray<BFXMLAttribute>& Attributes() const { return mAttributes; }
    // Returns false and leaves value alone if there is no such attribute.
    bool GetAttribute(const char* name, BFString& value) const; // case-sensitive; the first match
    // Only declared here, because ChildRange is still incomplete at this point; the body follows
    // that class.
    ChildRange Children() const;
    const BFXMLTag* GetFirstChild() const { return mFirstChild; }
    const BFXMLTag* GetNextSibling() const { return mNextSibling; }
    std::uint32_t GetChildCount() const;

    void SetName(const BFString& name) { mName = name; }
    // Replaces the text. It doesn't remove children, and a tag can hold both in memory.
    void SetValue(const BFString& text) { mValue = text; }
    // Takes ownership of a tag that isn't null. The reference stays valid until the parent is
    // cleared or released.
    BFXMLTag& AddChild(BFXMLTagPtr child); // appends it
    void AddAttribute(BFString name, BFString value);
    void AddAttributeString(const BFString& name, const BFString& value) { AddAttribute(name, value); }
    void AddAttributeInt(const BFString& name, int value);
    void AddAttributeFloat(const BFString& name, float value); // at most six digits, like "%g"
    // Empties the tag for reuse and releases its children, which invalidates references to them.
    void Clear();

private:
    // The deleter relinks siblings and children directly.
    friend struct BFXMLTagReturn;

    BFString mName;
    BFArray<BFXMLAttribute> mAttributes{10};
    BFString mValue;
    // These links are raw pointers, but the parent owns the tags behind them. A smart pointer here
    // would destroy long lists and deep trees recursively.
    BFXMLTag* mNextSibling = nullptr;
    BFXMLTag* mFirstChild = nullptr;
    // Lets AddChild append without walking the list. It's null exactly when mFirstChild is.
    BFXMLTag* mLastChild = nullptr;
};

// for (const BFXMLTag& child : tag.Children())
class BFXMLTag::ChildRange {
public:
    class Iterator {
    public:
        using value_type = BFXMLTag;
        using difference_type = std::ptrdiff_t;

        // A null tag marks the end, which is also where the last child's sibling link leads.
        explicit Iterator(const BFXMLTag* tag = nullptr) : mTag(tag) {}
        const BFXMLTag& operator*() const { return *mTag; }
        const BFXMLTag* operator->() const { return mTag; }
        Iterator& operator++()
        {
            // The link is read when moving on, so the current child must still exist then. The end
            // iterator can't be incremented.
            mTag = mTag->GetNextSibling();
            return *this;
        }
        Iterator operator++(int)
        {
            const Iterator old = *this;
            ++*this;
            return old;
        }
        friend bool operator==(const Iterator&, const Iterator&) = default;

    private:
        const BFXMLTag* mTag;
    };

    // Keeps the first child as it was when Children was called. A range taken from an empty tag
    // stays empty even if children are added later.
    explicit ChildRange(const BFXMLTag* first) : mFirst(first) {}
    Iterator begin() const { return Iterator(mFirst); }
    Iterator end() const { return Iterator(); }

private:
    const BFXMLTag* mFirst;
};

inline BFXMLTag::ChildRange BFXMLTag::Children() const
{
    return ChildRange(mFirstChild);
}
