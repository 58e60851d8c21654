pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Live

// The live room page. The pictures keep their place from the setup view to the class; the views lie around them.
Page {
    id: page
    property alias room: script.record
    readonly property bool inSetup: script.view === LliveBroadcasting.Setup
    readonly property bool inClass: script.view === LliveBroadcasting.Anchor || script.view === LliveBroadcasting.Audience

    color: Stage.ground

    LliveBroadcasting { id: script; inSight: page.visible && Device.inSight }
    BackHandler { enabled: page.isOpen && page.inClass; onBack: script.OnQuitClick() }

    LiveStage {
        id: stage
        // On a lying phone there is no room for pupils and comments below the pictures, but much beside them.
        x: page.width > 1.5 * page.height ? Math.round(page.width / 4) : 0
        y: Math.round(200 * Design.u)
        width: page.width - 2 * x
        height: Math.round(Math.min(width * 3 / 4, parent.height * 0.47))
        session: script.session
        anchorId: script.anchorId
        preview: page.inSetup
    }
    Repeater {
        model: page.inSetup || script.view === LliveBroadcasting.Anchor ? 1 : 0
        LiveSetup {
            anchors.fill: parent
            visible: page.inSetup
            room: script
            picture: stage
        }
    }
    Repeater {
        model: page.inClass ? 1 : 0
        ClassView {
            anchors.fill: parent
            room: script
            picture: stage
        }
    }
}
