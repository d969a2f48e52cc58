/*
 * Turns an XML document into compressed Base64 text and back; packing puts a byte order mark in
 * front.
 */
#include "core/content/PackedXml.h"

#include "engine/data/Compress.h"
#include "engine/data/Hash.h"

namespace Verantis::Core {

namespace {

// 64 MiB, the limit given to UnpackLzma, since a short text can unpack to a huge one.
constexpr size_t LargestDocument = size_t{64} << 20;
constexpr std::string_view ByteOrderMark = "\xEF\xBB\xBF";

}  // namespace

std::string PackBase64(const Xml& anyNode) {
    return Base64(PackLzma(std::string(ByteOrderMark) + anyNode.DocumentText("\r\n")));
}

Xml UnpackBase64(std::string_view packed, std::string_view rootName) {
    return Xml::Parse(UnpackLzma(FromBase64(packed).value_or(""), LargestDocument), "packed document", rootName);
}

}  // namespace Verantis::Core
