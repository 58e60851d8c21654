import QtQuick
import Engine
import Practice

// Leafs through the pictures of a saved run.
Modal {
    id: root
    required property RowPictures pictures

    isOpen: pictures.isOpen
    onDismissed: pictures.lookPicture_retrun()

    Rectangle {
        anchors.fill: parent
        color: Theme.card

        MouseArea { anchors.fill: parent } // a tap that misses a button is none beside a box: it may be repeated at once
        Item {
            id: bar
            width: parent.width
            height: Theme.touch + Theme.gap

            IconButton {
                x: Theme.gap
                anchors.verticalCenter: parent.verticalCenter
                icon: "x"
                hint: "关闭"
                onClicked: root.pictures.lookPicture_retrun()
            }
            Row {
                anchors.centerIn: parent
                spacing: Theme.gap
                IconButton {
                    repeats: true
                    icon: "chevron-left"
                    hint: "上一张"
                    enabled: root.pictures.pngNum > 1
                    onClicked: root.pictures.lookPicture_left()
                }
                Label {
                    anchors.verticalCenter: parent.verticalCenter
                    text: root.pictures.pngNum + " / " + root.pictures.count
                }
                IconButton {
                    repeats: true
                    icon: "chevron-right"
                    hint: "下一张"
                    enabled: root.pictures.pngNum < root.pictures.count
                    onClicked: root.pictures.lookPicture_right()
                }
            }
        }
        Picture {
            anchors.fill: parent
            anchors.topMargin: bar.height
            address: root.pictures.picture
            fill: Picture.Fit
            ground: Theme.card
        }
    }
}
