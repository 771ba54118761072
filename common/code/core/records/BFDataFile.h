#pragma once

#include "common/code/core/BFStreamable.h"
#include "common/code/core/BFString.h"

#include <string>

class BFXMLTag;

// The data manager's key for a file: its name in lower case, without folders.
BFString GetDataFileKey(const BFString& path);

// A file of typed game data, with an XML form on disk and a binary form for other machines. If the XML can't
// be read, the file has its defaults; damaged or truncated binary data leaves it unchanged.
class BFDataFile : public BFStreamable {
public:
    virtual void ResetToDefaults() = 0;
    virtual bool Load(const BFString& path);
    virtual bool Save(const BFString& path) const;

    void ReadBin(std::istream& in) final;
    void WriteBin(std::ostream& out) const final;
    std::uint32_t GetBinarySize() const;

    void SetPath(const BFString& path);
    const BFString& GetPath() const { return mPath; }
    const BFString& GetKey() const { return mKey; }

    float mVersion;

protected:
    explicit BFDataFile(float version) : mVersion(version) {}

    virtual const char* GetClassName() const = 0;
    virtual const char* GetRootName() const { return GetClassName(); }
    virtual bool PutsAttributesOnLines() const { return true; } // see BFXMLWriter::WriteBool
    virtual void ParseXML(const BFXMLTag&) {}
    virtual void WriteXML(BFXMLTag&) const {}
    virtual void ReadFields(std::istream&) {} // what follows version, path and key; ReadBin checks for errors
    virtual void WriteFields(std::ostream&) const {}
    virtual std::string WordError(const std::string& error) const { return error; }

    template <class T, class... Members> static void ResetAllButPath(T& file, Members T::*... alsoKept)
    {
        T fresh;
        fresh.SetPath(file.GetPath());
        ((fresh.*alsoKept = file.*alsoKept), ...);
        file = std::move(fresh);
    }

private:
    void ReadForm(std::istream& in);

    BFString mPath, mKey;
};
