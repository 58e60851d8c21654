import QtQuick
import Engine
import Account
import People

// The Me tab: the profile, and beside or below it the ways on. It moves aside for the drawer.
Page {
    id: root
    readonly property bool wide: width > height

    SetAlls { id: script; onCoverSheetWanted: coverSheet.open() }

    Flickable {
        id: sheet
        x: -drawer.shownWidth
        width: parent.width
        height: parent.height
        // The last row can be scrolled clear of the listening bar. Without that, all of it may fit and stands still.
        contentHeight: Math.max(profile.height, ways.y + ways.height)
                       + (Pages.shown.includes("CreatePlay") ? 284 * Design.u : Theme.pagePadding)
        boundsBehavior: Flickable.StopAtBounds

        ProfileCover {
            id: cover
            width: sheet.width
            height: Math.round((root.wide ? 440 : 540) * Design.u)
            onClicked: script.OnReplaceCover()
            address: CurrentUser.cover
            IconButton {
                anchors { top: parent.top; right: parent.right; topMargin: Theme.gap; rightMargin: Theme.pagePadding }
                icon: "settings"
                hint: "设置"
                size: 64 * Design.u
                filled: true
                onClicked: drawer.script.OnSetOpen()
            }
        }
        ProfileHead {
            id: profile
            x: Theme.pagePadding
            width: root.wide ? Math.round(0.44 * sheet.width) : sheet.width - 2 * x
            coverHeight: cover.height
            counts: script.counts
            onAvatarClicked: avatarSheet.open()
            onEditClicked: script.OnEditOpen()
        }
        MeWays {
            id: ways
            x: root.wide ? profile.x + profile.width + Theme.bigGap : Theme.pagePadding
            y: root.wide ? cover.height + Theme.pagePadding : profile.height + Theme.gap
            width: sheet.width - x - Theme.pagePadding
            script: script
            landscape: root.wide
            onRecordClicked: drawer.script.OnRecordVideoWorks()
            onCertificationClicked: drawer.script.OnTeacherQualificationCertification()
        }
    }

    AvatarSheet { id: avatarSheet; onChosen: script.OnAlbumSelectClick() }
    CoverSheet { id: coverSheet }
    SettingsPanel { id: drawer }
}
