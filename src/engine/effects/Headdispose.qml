import QtQuick
import Engine

// A RoundPicture that shows a percentage: beyond the share `showPercent` (0 to 1) of its rim it is grey. The disc is as
// wide as the item, whatever its height. With `accurateRaycast` a TapHandler in it answers on the disc only.
Item {
    id: root
    property alias address: picture.address
    property alias showPercent: shade.showPercent
    property alias segements: shade.segements
    property bool accurateRaycast: false

    implicitWidth: Math.round(180 * Design.u)
    implicitHeight: width
    containmentMask: accurateRaycast ? shade : null

    RoundPicture { id: picture; anchors.centerIn: parent; size: root.width }
    DiscShade { id: shade; anchors.fill: picture; visible: showPercent < 1 }
}
