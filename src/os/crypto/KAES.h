// AES block by block (ECB) with the padding and key rules that the platform server speaks: bytes are filled
// up to whole blocks, but whole blocks get no padding. Whole blocks that happen to end like
// padding (n bytes of the value n) therefore lose those bytes on the way back.
#pragma once

#include "os/base/ByteStream.h"
#include "os/base/JRef.h"

class KAES {
  public:
    /// The key's first 32, 24 or 16 bytes count; a shorter key is filled up with "0" characters.
    static JRef<ByteStream*> encode(const JRef<ByteStream*>& data, const JRef<ByteStream*>& key);
    /// Empty when the data is not made of whole blocks.
    static JRef<ByteStream*> decode(const JRef<ByteStream*>& cipherText, const JRef<ByteStream*>& key);
};
