/*
 * Packs XML into Base64 text and back, and checks that wrong input ends in an exception.
 */
#include "core/content/PackedXml.h"

#include <gtest/gtest.h>

#include "engine/data/Hash.h"

namespace Verantis::Core {
namespace {

TEST(PackedXmlTest, KeepsTheWholeDocument) {
    const Engine::Xml document = Engine::Xml::Parse("<zoo><animal name=\"Zo\xC3\xAB\"/></zoo>");
    // Packing starts from the child, yet unpacking finds the root zoo: the whole document is
    // packed, whichever element is given.
    const std::string packed = PackBase64(document.Child("animal"));
    EXPECT_EQ(UnpackBase64(packed, "zoo").Child("animal").Attribute("name"), "Zo\xC3\xAB");
    EXPECT_THROW(UnpackBase64(packed, "park"), Engine::XmlError);
}

TEST(PackedXmlTest, DoesNotBelieveTheLengthThatAFileTells) {
    std::string packed = Engine::FromBase64(PackBase64(Engine::Xml::Create("zoo"))).value();
    // Seven bytes of 0xFF and one of 0x0F, lowest first, claim 2^60 - 1 bytes.
    packed.replace(5, 8, 7, '\xFF').insert(12, 1, '\x0F');  // Behind five bytes of properties: 64 bits.
    EXPECT_THROW(UnpackBase64(Engine::Base64(packed), "zoo"), std::runtime_error);
    EXPECT_THROW(UnpackBase64("no base64!", "zoo"), std::runtime_error);
}

}  // namespace
}  // namespace Verantis::Core
