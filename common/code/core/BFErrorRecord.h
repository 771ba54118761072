#pragma once

#include <ostream>
#include <string_view>

// One "[ERROR | Class::Method | line] text" record in the main log. The channel stays locked from
// construction to destruction: the transport's thread logs too, and records must never mix. Some records have
// a fixed number instead of a real line: search for the method's name or the text.
class BFErrorRecord {
public:
    explicit BFErrorRecord(std::string_view method, unsigned line = __builtin_LINE());
    ~BFErrorRecord();
    BFErrorRecord(const BFErrorRecord&) = delete;
    BFErrorRecord& operator=(const BFErrorRecord&) = delete;

    template <class T> BFErrorRecord& operator<<(const T& piece)
    {
        if (mText) {
            *mText << piece;
        }
        return *this;
    }

private:
    std::ostream* mText; // null if the main log doesn't exist yet; the record is then dropped
};
