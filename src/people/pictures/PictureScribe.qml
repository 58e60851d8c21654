pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Lists
import People

// The grid of the picture library: five tiles a row, and more across a landscape screen.
PagedTiles {
    id: root
    required property PictureSelect script

    objectName: "pictures"
    source: script.pictures
    tips: PullTips { pullUpFrom: 21; loadingMore: "加载中 ..." }
    columns: Device.landscape ? Math.max(5, Math.round(width / (340 * Design.u))) : 5
    clip: true
    emptyText: "图库还没有图片哦~"
    emptyIcon: "images"
    emptyButton: "添加图片"
    onEmptyClicked: script.OnAddButtonClick()

    delegate: PictureTile { width: root.cellWidth; height: root.cellHeight; script: root.script }
}
