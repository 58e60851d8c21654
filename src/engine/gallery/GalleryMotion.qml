import QtQuick
import Engine

// The small things that move. They rest until the switch is on.
GallerySection {
    title: "动效"
    Column {
        width: parent.width
        spacing: Theme.gap
        ListRow { width: parent.width; inset: 0; title: "播放"; detail: moving.checked ? "每秒 " + rate.frameRate + " 帧" : ""; Toggle { id: moving } }
        ScreenRefreshRate { id: rate; running: moving.checked }
        AudioVisualization {
            id: spectrum
            function sound(turnsPerSample: real) {
                const wave = n => [1, 2, 3, 4].reduce((sum, k) => sum + 0.8 / (k * k) * Math.sin(2 * Math.PI * k * turnsPerSample * n), 0)
                setSamples(Array.from({length: 256}, (_, n) => wave(n)))
            }
            width: parent.width
            height: Math.round(240 * Design.u)
            barColor: Theme.inkOff
            lineColor: Theme.accent
            Component.onCompleted: sound(0.08)
            Timer {
                property int semitone: 0
                running: moving.checked
                interval: 300
                repeat: true
                onTriggered: spectrum.sound(0.06 * Math.pow(2, (semitone++ % 12) / 12))
            }
        }
        Row {
            width: parent.width
            spacing: Theme.gap
            PushButton { id: zooming; kind: "plain"; text: "悬停放大"; UIAnimation {} }
            Item {
                width: parent.width - zooming.width - parent.spacing
                height: zooming.height
                clip: true
                Repeater {
                    model: moving.checked ? 1 : 0
                    Item {
                        anchors.fill: parent
                        Loadimage { anchors { right: parent.right; verticalCenter: parent.verticalCenter } color: Theme.accent }
                        WindomAnimate { x: 400 * Design.u; y: Theme.gap; Label { text: "飘过的文字" } }
                    }
                }
            }
        }
    }
}
