import QtQuick
import Engine

// From design units to pixels for what was drawn at another size than its scene, or scales by another rule than
// `Design.u`. Places and frames stretch by `w` and `h`; contents scale evenly by `u`, as `rule` says:
//     DesignScaler { id: fit; rule: DesignScaler.ByWidth }
//     Picture { x: 60 * fit.w; width: 400 * fit.u; height: width }
// `DesignScaler { layout: "Quit" }` takes the sizes and the rule of one of the named layouts below.
QtObject {
    id: root
    enum Rule {
        ByHeight,
        ByWidth,
        ByWidthUnlessWide, // by height from 1.2 times the design's width on: tablets
        NeverLarger        // by height, at most 1
    }

    property string layout
    property size size: named.size ?? Design.size
    /// The design size that `u` is measured against, where it differs.
    property size scaleSize: named.scaleSize ?? size
    property int rule: named.rule ?? DesignScaler.ByHeight

    readonly property real w: Design.width / size.width
    readonly property real h: Design.height / size.height
    readonly property real u: {
        const byWidth = Design.width / scaleSize.width, byHeight = Design.height / scaleSize.height
        if (rule === DesignScaler.ByWidth || (rule === DesignScaler.ByWidthUnlessWide && byWidth < 1.2))
            return byWidth
        return rule === DesignScaler.NeverLarger ? Math.min(1, byHeight) : byHeight
    }

    readonly property var named: {
        const landscape = Qt.size(2366, 1688)
        switch (layout) {
        case "BLE_Sure": return {size: Qt.size(2388, 1668)}
        case "ButtonSure": return {size: Qt.size(1242, 2668)}
        case "Sure": return {size: Qt.size(2688, 1668), scaleSize: Qt.size(2688, 1242), rule: DesignScaler.NeverLarger}
        case "ProtmptPage": return {size: Qt.size(Design.width, Design.height)}
        case "ColorAdaptation": return {size: Qt.size(Design.width > 4000 ? 2688 : 2388, 1668), scaleSize: landscape}
        case "ble": return {size: Qt.size(1242, 2688)}
        case "BLE_Sure.ground":
        case "LEDPause":
        case "Quit": return {size: landscape}
        case "Quit.keys": return {size: Qt.size(2366, 2 * Design.height < Design.width ? 1242 : 1688), rule: DesignScaler.ByWidth}
        default: return {}
        }
    }
}
