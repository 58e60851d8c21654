import QtQuick
import Engine
import Social

Page {
    id: page
    color: Theme.night

    CodeScanningLogin { id: script }
    ScannerView { anchors { fill: parent; topMargin: header.height } scanner: script }
    PageHeader { id: header; title: "扫码登录"; color: Theme.nightInk; onBack: page.close() }
}
