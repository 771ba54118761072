#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/paths/CoverPlace.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFString.h"

#include <vector>

class Behavior;
class BehaviorList;

// Reads or writes the fields of a behaviour, which lists them once for both.
class BehaviorStream {
public:
    explicit BehaviorStream(std::istream& in) : mIn(&in) {}
    explicit BehaviorStream(std::ostream& out) : mOut(&out) {}
    bool IsReading() const { return mIn; }

    template <class... T> void operator()(T&... fields) { (Exchange(fields), ...); }
    template <class Width, class T> void As(T& field) // which takes another room in the record
    {
        auto value = Width(field);
        Exchange(value);
        field = T(value);
    }

private:
    template <class T> void Exchange(T& field)
    {
        static_assert(!std::is_pointer_v<T>);
        mIn ? ReadBytes(*mIn, field) : WriteBytes(*mOut, field);
    }
    template <class T> void Exchange(std::vector<T>& fields)
    {
        auto count = std::uint32_t(fields.size());
        if (mIn) {
            count = ReadCount(*mIn, sizeof(T));
            fields.resize(count);
        } else {
            WriteBytes(*mOut, count);
        }
        for (T& field : fields) {
            Exchange(field);
        }
    }
    void Exchange(bool& field) { As<std::uint8_t>(field); }
    void Exchange(AgentLink& link) { Exchange(link.mHumanId); }
    void Exchange(BFString& text);
    void Exchange(CoverPlace& place); // the ids of room and point
    void Exchange(BFSimLadder*& ladder);
    void Exchange(BFRef<Behavior>& behavior);
    void Exchange(BehaviorList& list);

    std::istream* mIn = nullptr;
    std::ostream* mOut = nullptr;
};
