#pragma once

#include "common/code/core/BFBinaryStream.h"

#include <memory>

class BFXMLTag;

// An optional record, allocated in the memory pool of its class. Copies are deep. As a field of a data file,
// it is an optional element; in a binary stream, a byte indicates whether it follows.
template <class T> class PooledRecord {
public:
    PooledRecord() = default;
    PooledRecord(const PooledRecord& other) : mRecord(other ? std::make_unique<T>(*other) : nullptr) {}
    PooledRecord(PooledRecord&&) noexcept = default;
    PooledRecord& operator=(PooledRecord other) noexcept
    {
        mRecord.swap(other.mRecord);
        return *this;
    }

    T& Create() // replaces any existing record
    {
        mRecord = std::make_unique<T>();
        return *mRecord;
    }
    void Clear() { mRecord.reset(); }

    explicit operator bool() const { return mRecord != nullptr; }
    T& operator*() { return *mRecord; }
    const T& operator*() const { return *mRecord; }
    T* operator->() { return mRecord.get(); }
    const T* operator->() const { return mRecord.get(); }

    void ParseXML(const BFXMLTag& tag) { (mRecord ? *mRecord : Create()).ParseXML(tag); }
    void WriteXML(BFXMLTag& tag) const
    {
        if (mRecord) {
            mRecord->WriteXML(tag);
        }
    }
    void ReadBin(std::istream& in)
    {
        if (ReadBytes<std::uint8_t>(in) != 0) { // 0 keeps the old record
            Create().ReadBin(in);
        }
    }
    void WriteBin(std::ostream& out) const
    {
        WriteBytes(out, std::uint8_t(mRecord != nullptr));
        if (mRecord) {
            mRecord->WriteBin(out);
        }
    }

private:
    std::unique_ptr<T> mRecord;
};
