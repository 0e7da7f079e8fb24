#include "os/base/LinkerHashMap.h"

#include "os/base/String.h"

DataInfo::DataInfo() : key(new ByteStream()), value(new ByteStream()) {}

void LinkerHashMap::put(const JRef<ByteStream*>& key, const JRef<ByteStream*>& value) {
    if (!key || key->getLength() < 1) return;
    const JRef<DataInfo*> pair = new DataInfo();
    pair->key = key;
    if (value) pair->value = value;
    pairs_.addElement(pair);
}
void LinkerHashMap::put(const char* key, const char* value) {
    put(new ByteStream(key), JRef<ByteStream*>(new ByteStream(value)));
}
void LinkerHashMap::put(const char* key, int value) {
    put(key, std::to_string(value).c_str());
}
void LinkerHashMap::put(const char* key, const JRef<ByteStream*>& value) {
    put(new ByteStream(key), JRef<ByteStream*>(new ByteStream(value)));
}
void LinkerHashMap::put(const ByteStream& key, const ByteStream& value) {
    put(JRef<ByteStream*>(new ByteStream(key)), JRef<ByteStream*>(new ByteStream(value)));
}
void LinkerHashMap::put(const JRef<String*>& key, const JRef<String*>& value) {
    put(JRef<ByteStream*>(new ByteStream(key)), JRef<ByteStream*>(new ByteStream(value)));
}

JRef<ByteStream*> LinkerHashMap::keyAt(int index) const {
    const DataInfo* pair = pairs_.at<DataInfo*>(index);
    return pair ? pair->key : nullptr;
}
JRef<ByteStream*> LinkerHashMap::valueAt(int index) const {
    const DataInfo* pair = pairs_.at<DataInfo*>(index);
    return pair ? pair->value : nullptr;
}

JRef<ByteStream*> LinkerHashMap::get(const char* key) const {
    return valueAt(getKeyByValue(key));
}

int LinkerHashMap::getKeyByValue(const char* key) const {
    if (!key) return -1;
    for (int i = 0; i < size(); ++i) {
        if (pairs_.at<DataInfo*>(i)->key->compareTo(key)) return i;
    }
    return -1;
}

void LinkerHashMap::remove(int index) {
    pairs_.removeAt(index);
}
