import QtQuick
import Engine
import Older

Page {
    LiveStreamings { id: script }

    PageHeader {
        id: header
        title: "直播间"
        onBack: script.OnQuitClick()
        IconButton { icon: "flag"; hint: "举报"; onClicked: script.Informer() }
    }
    ListRow {
        anchors.top: header.bottom
        width: parent.width
        person: true
        title: "主播"
        onClicked: script.OnHeadDatumClick()
        PushButton { visible: !script.followed; small: true; text: "关注"; onClicked: script.OnAttentionClick() }
    }
    PromptBox {
        isOpen: script.cardShown
        title: "主播"
        accept: "加好友"
        refuse: "关闭"
        stays: true
        onAccepted: script.AddFriend()
        onRefused: script.ReturnHead()
        PushButton {
            anchors.horizontalCenter: parent.horizontalCenter
            small: true
            kind: script.cardShowsFollowed ? "plain" : "accent"
            text: script.cardShowsFollowed ? "已关注" : "+关注"
            onClicked: script.OnChildAttentionClick()
        }
    }
    PromptBox {
        isOpen: script.reportShown
        title: "举报"
        text: "这个页面不会提交举报。"
        accept: "关闭"
        stays: true
        onAccepted: script.InformerRequse()
    }
}
