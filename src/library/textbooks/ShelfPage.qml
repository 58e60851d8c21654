pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Device
import Library
import Shell

// The bookcase with the nine textbooks, below the way to the course. An open book and its preface slide in over it.
Page {
    id: page

    LibraryPages { id: pages }
    Course {
        id: script
        onViewChanged: {
            if (script.view === Course.Shelf)
                bookSheet.close()
            else if (!bookSheet.isOpen)
                bookSheet.open()
            if (script.view === Course.Preface)
                prefaceSheet.open()
            else
                prefaceSheet.close()
        }
    }

    Item {
        anchors.fill: parent
        visible: !bookSheet.covers

        PageHeader {
            id: header
            title: "教材"
            onBack: page.close()
            IconButton { icon: "search"; hint: "搜索曲目"; onClicked: pages.sousuoClick() }
            PianoButton { look: EditorPages.SongLook }
        }
        LibraryEntry {
            id: course
            anchors { top: header.bottom; left: bookcase.left; right: bookcase.right }
            title: "钢琴入门课"
            note: "从坐姿到第一首曲子"
            icon: "graduation-cap"
            dark: true
            onClicked: script.openCourseMenu()
        }
        Rectangle {
            id: bookcase
            readonly property int wall: 20 * Design.u
            anchors { fill: parent; margins: Theme.pagePadding; topMargin: course.y + course.height + Theme.gap; bottomMargin: Theme.gap }
            radius: Theme.smallRadius
            color: "#8a5a36"

            Grid {
                id: places
                anchors { fill: parent; margins: bookcase.wall; bottomMargin: bookcase.wall / 2 }
                columns: 3
                Repeater {
                    model: script.bookCount
                    ShelfPlace {
                        required property int index
                        width: Math.floor(places.width / 3)
                        height: Math.floor(places.height / 3)
                        book: script.bookAt(index)
                        onClicked: script.openBook(index)
                    }
                }
            }
        }
    }
    Sheet {
        id: bookSheet
        property bool covers: false
        onOpened: covers = true
        onIsOpenChanged: covers = false
        BookView { anchors.fill: parent; course: script }
        BackHandler { enabled: script.view === Course.Book; onBack: script.ReturnClick() }
    }
    Sheet {
        id: prefaceSheet
        PrefaceView { anchors.fill: parent; book: script.book; onBack: script.closePreface() }
        BackHandler { enabled: script.view === Course.Preface; onBack: script.closePreface() }
    }
}
