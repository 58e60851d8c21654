import QtQuick
import Engine
import Teaching

// The hand-in of the run that has just ended on the staff screen.
Page {
    id: root
    property alias songTitle: view.songTitle
    property alias grade: view.grade

    StaffHandIn { id: script; onFinished: root.close() }
    HandInView { id: view; form: script; onSubmitted: script.UpReportToTecherSure(); onCancelled: script.UpReportToTecherOFF() }
}
