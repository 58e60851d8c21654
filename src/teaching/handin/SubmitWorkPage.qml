import QtQuick
import Engine
import Teaching

// The hand-in of a saved run.
Page {
    id: root
    property alias songTitle: view.songTitle
    property alias grade: view.grade

    SubmitWork { id: script; onFinished: root.close() }
    HandInView { id: view; form: script; onSubmitted: script.OnSubmitsClick(); onCancelled: script.OnReturnClick() }
}
