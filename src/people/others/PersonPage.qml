import QtQuick
import Engine
import People

// Another user's page: the profile, and below or beside it the works and the collections.
Page {
    id: root
    readonly property bool wide: width > height

    PersonalData { id: script }

    ProfileCover {
        id: cover
        objectName: "personCover"
        width: root.width
        height: Math.round((root.wide ? 440 : 540) * Design.u)
        onClicked: script.OnBackgroundPicture()
    }
    IconButton {
        x: Theme.pagePadding
        y: Theme.gap
        icon: "chevron-left"
        hint: "返回"
        size: 64 * Design.u
        filled: true
        onClicked: script.RufuseClick()
    }
    IconButton {
        x: root.width - width - Theme.pagePadding
        y: Theme.gap
        icon: "qr-code"
        hint: "二维码"
        size: 64 * Design.u
        filled: true
        onClicked: script.OnOpenQRCode()
    }
    PersonHead {
        id: profile
        x: Theme.pagePadding
        width: root.wide ? Math.round(0.36 * root.width) : root.width - 2 * x
        coverHeight: cover.height
        person: script
    }

    Item {
        x: root.wide ? profile.x + profile.width : 0
        y: (root.wide ? cover.height : profile.height) + Theme.gap
        width: root.width - x
        height: root.height - y

        SegmentBar {
            id: tabs
            x: Theme.pagePadding
            width: parent.width - 2 * x
            choices: ["作品", "收藏"]
            currentIndex: script.tab
            onChosen: index => script.OnClickButton(index)
        }
        Item {
            anchors { fill: parent; topMargin: tabs.height + Theme.smallGap }
            clip: true
            PersonCroolrect { visible: script.tab === PersonalData.WorksTab; source: script.works }
            StateView {
                state: script.tab === PersonalData.CollectionsTab ? "empty" : "ready"
                emptyIcon: "lock-keyhole"
                emptyText: "收藏不公开"
            }
        }
    }

    PictureBig { person: script }
}
