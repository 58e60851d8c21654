import QtQuick
import Engine
import Account
import People
import Shell

// The landscape settings: a column of tabs, and beside it what the marked one has opened.
Page {
    id: page

    component SettingsTab: ListRow {
        width: parent.width
        line: false
    }

    SetPerson { id: script }
    ContactUs { id: contact }
    DesignScaler { id: fit; size: Qt.size(2388, 1668) }

    Rectangle {
        id: side
        width: Math.round(Math.max(600 * fit.w, 460 * Design.u))
        height: parent.height
        color: Theme.card

        PageHeader { id: header; title: "设置"; onBack: script.Returns() }
        Flickable {
            anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: parent.bottom }
            contentHeight: tabs.height
            boundsBehavior: Flickable.StopAtBounds
            clip: true
            Column {
                id: tabs
                width: side.width
                topPadding: Theme.smallGap
                bottomPadding: Theme.smallGap
                SettingsTab { id: personTab; icon: "user-round"; title: "个人信息"; mark: script.tab === SetPerson.PersonMess; onClicked: script.OnPersonMessClick() }
                SettingsTab { icon: "sliders-horizontal"; title: "钢琴校准"; mark: script.tab === SetPerson.PiaoCalibration; onClicked: script.OnPiaoCalibrationClick() }
                SettingsTab { icon: "lightbulb"; title: "灯光设置"; mark: script.tab === SetPerson.LightSet; onClicked: script.OnLightSetClick() }
                SettingsTab { id: contactTab; icon: "mail"; title: "联系我们"; mark: script.tab === SetPerson.CallWe; onClicked: script.OnCallWeClick() }
                SettingsTab { id: serviceTab; icon: "file-text"; title: "服务条款"; mark: script.IsServicePage; onClicked: script.OnServiceClick() }
                SettingsTab { icon: "brush-cleaning"; title: "清除数据"; mark: script.tab === SetPerson.ClearData; onClicked: script.OnClearDataClick() }
                SettingsTab { icon: "log-out"; title: "退出登录"; mark: script.tab === SetPerson.ReturnLoad; onClicked: script.OnReturnLoadClick() }
                SettingsTab { icon: "power"; title: "退出软件"; mark: script.tab === SetPerson.ReturnSoftware; onClicked: script.OnReturnSoftwareClick() }
            }
        }
        Rectangle { anchors.right: parent.right; width: Theme.hairline; height: parent.height; color: Theme.line }
    }

    Item {
        anchors { left: side.right; right: parent.right; top: parent.top; bottom: parent.bottom; margins: Theme.pagePadding }

        Column {
            visible: !script.IsPersonPage && !script.IsServicePage
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width
            spacing: Theme.smallGap
            RoundPicture { anchors.horizontalCenter: parent.horizontalCenter; size: 320 * Design.u; address: CurrentUser.head }
            Label { width: parent.width; topPadding: Theme.smallGap; horizontalAlignment: Text.AlignHCenter; text: CurrentUser.name; font.pixelSize: Theme.heading; strong: true }
            Label { width: parent.width; horizontalAlignment: Text.AlignHCenter; text: "从左边选择一项设置"; color: Theme.inkSoft }
        }
        SettingsPane {
            id: panel
            readonly property ListRow tab: script.tab === SetPerson.CallWe ? contactTab : personTab
            anchors.fill: parent
            isOpen: script.IsPersonPage
            icon: tab.icon
            title: tab.title
            onCloseClicked: script.ShutDown()

            PersonMessPage { visible: panel.tab === personTab; width: parent.width }
            Label {
                visible: panel.tab === contactTab
                width: parent.width
                textFormat: Text.StyledText // our own text, from the app's resources
                text: contact.content
                linkColor: Theme.accent
                wrapMode: Text.Wrap
                lineHeight: 1.25
                onLinkActivated: link => contact.Load(link)
            }
        }
        SettingsPane {
            anchors.fill: parent
            isOpen: script.IsServicePage
            icon: serviceTab.icon
            title: serviceTab.title
            onCloseClicked: script.ShutDown()

            ListRow { width: parent.width; inset: Theme.gap; icon: "file-text"; title: "用户协议"; chevron: true; onClicked: Pages.open("UserAgreement") }
            ListRow { width: parent.width; inset: Theme.gap; icon: "shield-check"; title: "隐私政策"; chevron: true; onClicked: Pages.open("PrivacyPolicy") }
        }
    }

    PromptBox {
        title: "清除数据"
        text: script.clearDataLoad.error || "只清除测试数据，账号、练习和作品不受影响。"
        accept: "清除"
        refuse: "取消"
        stays: true
        busy: script.clearDataLoad.busy
        isOpen: script.clearDataLoad.isOpen
        onAccepted: script.clearDataLoad.OnSure()
        onRefused: script.clearDataLoad.Uncertain()
    }
    PromptBox {
        title: "退出登录"
        text: script.loadWarn.error || "退出后，本机的练习和作品会保留。"
        accept: "退出"
        refuse: "取消"
        stays: true
        isOpen: script.loadWarn.isOpen && !script.loadWarn.busy
        onAccepted: script.loadWarn.OnSureClick()
        onRefused: script.loadWarn.OnRefuseClick()
    }
    Modal {
        isOpen: script.loadBg || script.loadWarn.busy
        Rectangle { anchors.fill: parent; color: Theme.paper }
        Column {
            anchors.centerIn: parent
            spacing: Theme.gap
            Label { anchors.horizontalCenter: parent.horizontalCenter; text: Texts.loading; color: Theme.inkSoft }
            ProgressLine { width: Math.round(800 * fit.w); value: script.loadBg ? script.loadSlider : script.loadWarn.loadSlider }
        }
    }
}
