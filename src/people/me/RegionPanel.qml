import QtQuick
import Engine
import Account
import People
import Shell

// The sheet of the address: two wheels, for the province and for a place in it.
FieldPanel {
    id: root

    sheet: EditData.Address
    title: "地区"
    canSave: areas.province !== ""
    onOpening: areas.Address(CurrentUser.address)
    onSave: script.OnAdressSaveClick(areas.province, areas.city)

    Item {
        width: parent.width
        height: provinces.implicitHeight

        AreaSelect { id: areas }
        Row {
            id: wheels
            visible: areas.load.state === "ready"
            spacing: Theme.gap
            WheelPicker {
                id: provinces
                width: (wheels.parent.width - wheels.spacing) / 2
                rows: 7
                model: areas.provinces
                currentIndex: areas.provinceIndex
                onPicked: index => areas.ProvincessSelect(index)
            }
            WheelPicker {
                width: provinces.width
                rows: 7
                model: areas.cities
                currentIndex: areas.cityIndex
                onPicked: index => areas.selectCity(index)
            }
        }
        LoadView { load: areas.load }
    }
}
