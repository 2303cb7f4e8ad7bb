#include "olddocuments.h"

#include <QJsonDocument>

// Documents worked out by hand, a line for each field. They hold a writer and a reader against something that neither
// of them made.
namespace OldDocuments {

namespace {

const char version13[] = R"({
    "docid": "vezazedirizov",
    "version": 13,
    "pagenum": 100,
    "items": [{
        "id": "{a1b2c3d4-e5f6-4718-899a-abbccddeef00}",
        "shapeType": 0,
        "zValue": 3,
        "pen": {"penColor": {"red": 17, "green": 34, "blue": 51, "alpha": 68}, "penWidth": 5},
        "pos": {"pointX": -25, "pointY": -2008.7890625},
        "data": [{"pointX": 0, "pointY": 0}, {"pointX": 640, "pointY": 3687.5}]
    }, {
        "id": "{a1b2c3d4-e5f6-4718-899a-abbccddeef01}",
        "shapeType": 3,
        "zValue": 2,
        "data": {"pointX": 0, "pointY": -1144.53125},
        "text": "\u00fc",
        "textColor": {"red": 85, "green": 102, "blue": 119, "alpha": 136},
        "fontSize": 2.34375
    }, {
        "id": "{a1b2c3d4-e5f6-4718-899a-abbccddeef02}",
        "shapeType": 4,
        "zValue": 1,
        "data": {"pointX": -37.5, "pointY": -2152.83203125},
        "xscale": 0.25,
        "yscale": 0.0625,
        "vscale": 0.5,
        "isLocked": true,
        "pixmap": "P5 5 1 255\n\u0010\u0050\u0090\u00d0\u00ff"
    }]
})";

const char version15[] = "00000004 77626600" // wbf
                         "000F"              // version
                         "0032"              // 50 pages
                         "00000003"          // items
                         // Stroke
                         "0000"
                         "0003"     // layer
                         "00000000" // not locked
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF00"
                         "C074000000000000"  // x -320
                         "C0C5824000000000"  // y -11012.5
                         "00000005"          // width
                         "44 33 22 11"       // alpha, blue, green, red
                         "00000002"          // points
                         "00000010"          // bytes
                         "0000A0C3 00122CC6" // -320, -11012.5, the last byte first
                         "0000A043 00E8E4C5" // 320, -7325
                         // Text
                         "0003"
                         "0002"
                         "00000000"
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF01"
                         "0000000000000000" // x 0
                         "4049000000000000" // y 50
                         "0000001E"         // font size 30
                         "88 77 66 55"
                         "00000002 C3BC" // ü
                         // Picture
                         "0004"
                         "0001"
                         "00000001" // locked
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF02"
                         "C07E000000000000" // x -480
                         "C0C91C2000000000" // y -12856.25
                         "3FD0000000000000" // x scale 0.25
                         "3FB0000000000000" // y scale 0.0625
                         "3FE0000000000000" // view scale 0.5
                         "00000010 5035203520312032 35350A105090D0FF";

const char version20[] = "00000004 77626600" // wbf
                         "0014"              // version
                         "0032"              // 50 pages
                         "00000004"          // items
                         // Stroke
                         "0000"
                         "00000003" // layer
                         "00000000" // not locked
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF00"
                         "00000005"                          // width
                         "44 33 22 11"                       // alpha, blue, green, red
                         "00000002"                          // points
                         "00000020"                          // bytes
                         "000000000000D03F 000000000000C03F" // 0.25, 0.125, the last byte first
                         "000000000000E83F 000000000000D03F" // 0.75, 0.25
                         // Text
                         "0003"
                         "00000002"
                         "00000000"
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF01"
                         "3FE0000000000000" // x 0.5
                         "3FE0000000000000" // y 0.5
                         "0000001E"         // font size 30
                         "88 77 66 55"
                         "00000002 C3BC" // ü
                         // Picture
                         "0004"
                         "00000001"
                         "00000001" // locked
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF02"
                         "3FC0000000000000" // x 0.125
                         "3FB0000000000000" // y 0.0625
                         "3FD0000000000000" // x scale 0.25
                         "3FB0000000000000" // y scale 0.0625
                         "3F60000000000000" // width 2.5 of 1280
                         "3EF1C5C0E4D21382" // height 0.5 of 29500
                         "00000010 5035203520312032 35350A105090D0FF"
                         // Rectangle
                         "0001"
                         "00000004"
                         "00000000"
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF03"
                         "00000002"
                         "CC BB AA 99"
                         "00000002"
                         "00000020"
                         "000000000000D03F 000000000000C03F"  // 0.25, 0.125
                         "000000000000E03F 000000000000D03F"; // 0.5, 0.25

const char version30[] = "00000004 77626600" // wbf
                         "001E"              // version
                         "0032"              // 50 pages
                         "00000004"          // items
                         // Stroke
                         "0000"
                         "00000003"         // layer
                         "00000000"         // not locked
                         "0000000000000000" // rotation
                         "3FF0000000000000" // scale
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF00"
                         "00000005"                          // width
                         "44 33 22 11"                       // alpha, blue, green, red
                         "00000002"                          // points
                         "00000020"                          // bytes
                         "000000000000D03F 000000000000C03F" // 0.25, 0.125, the last byte first
                         "000000000000E83F 000000000000D03F" // 0.75, 0.25
                         // Text
                         "0003"
                         "00000002"
                         "00000000"
                         "0000000000000000"
                         "3FF0000000000000"
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF01"
                         "3FE0000000000000" // x 0.5
                         "3FE0000000000000" // y 0.5
                         "0000001E"         // font size 30
                         "88 77 66 55"
                         "00000002 C3BC" // ü
                         // Picture
                         "0004"
                         "00000001"
                         "00000001" // locked
                         "0000000000000000"
                         "3FF0000000000000"
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF02"
                         "3FC0000000000000" // x 0.125
                         "3FB0000000000000" // y 0.0625
                         "3FD0000000000000" // x scale 0.25
                         "3FB0000000000000" // y scale 0.0625
                         "3F60000000000000" // width 2.5 of 1280
                         "3EF1C5C0E4D21382" // height 0.5 of 29500
                         "00000010 5035203520312032 35350A105090D0FF"
                         // Rectangle, turned by 90 degrees
                         "0001"
                         "00000004"
                         "00000000"
                         "4056800000000000"
                         "3FF0000000000000"
                         "00000010 A1B2C3D4E5F64718899AABBCCDDEEF03"
                         "00000002"
                         "CC BB AA 99"
                         "00000002"
                         "00000020"
                         "000000000000D03F 000000000000C03F"  // 0.25, 0.125
                         "000000000000E03F 000000000000D03F"; // 0.5, 0.25

const char version40[] = "00000004 77626600"   // wbf
                         "0028"                // version
                         "0032"                // 50 pages
                         "00000004"            // items
                         "4082700000000000"    // page height 590
                         "4094000000000000"    // page width 1280
                         "00000000 00"         // nothing
                         "00000005 342E302E31" // 4.0.1
                         "0000000059682F00"    // 14 July 2017
                         "00000000"            // no background
                         // Stroke
                         "00"
                         "0000006B" // bytes with these five
                         "28"       // version
                         "A1B2C3D4E5F64718899AABBCCDDEEF00"
                         "0000000000001267"                  // owner
                         "00000003"                          // layer
                         "00000000"                          // not locked
                         "0000000000000000"                  // rotation
                         "3FF0000000000000"                  // x scale
                         "3FF0000000000000"                  // y scale
                         "00000005"                          // width
                         "44 33 22 11"                       // alpha, blue, green, red
                         "00"                                // no dashes
                         "00000002"                          // points
                         "3FD0000000000000 3FC0000000000000" // 0.25, 0.125
                         "3FE8000000000000 3FD0000000000000" // 0.75, 0.25
                         // Text
                         "03"
                         "00000064"
                         "28"
                         "A1B2C3D4E5F64718899AABBCCDDEEF01"
                         "0000000000001267"
                         "00000002"
                         "00000000"
                         "0000000000000000"
                         "3FF0000000000000"
                         "3FF0000000000000"
                         "3FE0000000000000" // x 0.5
                         "3FE0000000000000" // y 0.5
                         "0000001E"         // font size 30
                         "88 77 66 55"
                         "3FB999999999999A" // width, not read
                         "00000002 C3BC"    // ü
                         // Picture
                         "04"
                         "00000074"
                         "28"
                         "A1B2C3D4E5F64718899AABBCCDDEEF02"
                         "0000000000001267"
                         "00000001"
                         "00000001" // locked
                         "0000000000000000"
                         "3FF0000000000000"
                         "3FF0000000000000"
                         "3FC0000000000000" // x 0.125
                         "3FB0000000000000" // y 0.0625
                         "3F80000000000000" // width 10 of 1280
                         "3F31C5C0E4D21382" // height 8 of 29500
                         "00"
                         "00" // a file follows
                         "00000010 5035203520312032 35350A105090D0FF"
                         // Rectangle, turned by 90 degrees
                         "01"
                         "0000006F"
                         "28"
                         "A1B2C3D4E5F64718899AABBCCDDEEF03"
                         "0000000000001267"
                         "00000004"
                         "00000000"
                         "4056800000000000"
                         "3FF0000000000000"
                         "3FF0000000000000"
                         "00000002"
                         "CC BB AA 99"
                         "00"
                         "00000002"
                         "3FD0000000000000 3FC0000000000000" // 0.25, 0.125
                         "3FE0000000000000 3FD0000000000000" // 0.5, 0.25
                         "00 00 00 00";                      // not filled

} // namespace

QVector<Item> smallDrawing(int version)
{
    Item stroke{Stroke, 3, QColor(0x11, 0x22, 0x33, 0x44), 5, {{320, 3687.5}, {960, 7375}}};
    Item text{Text, 2, QColor(0x55, 0x66, 0x77, 0x88), 30, {{640, 14750}}};
    text.text = QString::fromUtf8("ü");
    Item picture{Picture, 1, QColor(), 0, {{160, 1843.75}}};
    picture.file = "P5 5 1 255\n\x10\x50\x90\xD0\xFF"; // five grey dots
    picture.pixels = {5, 1};
    picture.size = {10, 8};
    picture.locked = true;
    if (version < 20)
        return {stroke, text, picture};
    Item rectangle{Rectangle, 4, QColor(0x99, 0xAA, 0xBB, 0xCC), 2, {{320, 3687.5}, {640, 7375}}};
    rectangle.rotation = version < 30 ? 0 : 90;
    return {stroke, text, picture, rectangle};
}

QByteArray smallDocument(int version)
{
    switch (version) {
    case 13:
        QT_WARNING_PUSH
        QT_WARNING_DISABLE_DEPRECATED
        return QJsonDocument::fromJson(version13).toBinaryData();
        QT_WARNING_POP
    case 15:
        return QByteArray::fromHex(version15);
    case 20:
        return QByteArray::fromHex(version20);
    case 30:
        return QByteArray::fromHex(version30);
    case 40:
        return QByteArray::fromHex(version40);
    }
    qFatal("no document of version %d was worked out by hand", version);
}

} // namespace OldDocuments
