// Names and values in the order in which they were put, repeated names included: form values and request
// parameters.
#pragma once

#include "os/base/ArrayList.h"
#include "os/base/ByteStream.h"

/// One pair of a LinkerHashMap.
class DataInfo : public Object {
  public:
    DataInfo();
    JRef<ByteStream*> key;
    JRef<ByteStream*> value;
};

class LinkerHashMap : public Object {
  public:
    /// The two streams are shared, not copied. An empty key stores nothing; so it is in all forms.
    void put(const JRef<ByteStream*>& key, const JRef<ByteStream*>& value);
    void put(const char* key, const char* value);
    void put(const char* key, int value);
    void put(const char* key, const JRef<ByteStream*>& value);
    void put(const ByteStream& key, const ByteStream& value);
    void put(const JRef<String*>& key, const JRef<String*>& value);

    int size() const { return pairs_.length(); }
    JRef<ByteStream*> keyAt(int index) const;
    JRef<ByteStream*> valueAt(int index) const;
    /// The value of the first pair with that key, or a null reference.
    JRef<ByteStream*> get(const char* key) const;
    /// The index of the first pair with that key (not value), or -1.
    int getKeyByValue(const char* key) const;
    void remove(int index);

  private:
    ArrayList pairs_;
};
