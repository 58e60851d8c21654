pragma ComponentBehavior: Bound
import QtQuick
import Engine
import Account
import Media
import Teaching

// The application to be a teacher: a video, certificates and a text.
Page {
    id: root

    CertificationForm { id: script }
    PageHeader { id: header; title: "教师认证"; onBack: script.OnTecherCertification() }

    ScrolledForm {
        id: form
        anchors { left: parent.left; right: parent.right; top: header.bottom; bottom: submit.top; bottomMargin: Theme.gap }
        Column {
            width: parent.width
            topPadding: Theme.smallGap
            bottomPadding: Theme.gap
            spacing: Theme.pagePadding

            Label {
                width: parent.width
                text: CurrentUser.teacher ? "你已经是认证教师，可以在这里更新资料。" : "完成下面三步，审核通过后就可以招收学员。"
                color: CurrentUser.teacher ? Theme.good : Theme.inkSoft
                font.pixelSize: Theme.small
                wrapMode: Text.Wrap
            }
            CertificationStep {
                number: 1
                title: "学生作品视频"
                done: script.videoStep === CertificationForm.HasVideo
                CertificationVideo { width: parent.width; form: script }
            }
            CertificationStep {
                number: 2
                title: "证书照片"
                done: script.certificates.length > 0
                Flow {
                    id: tiles
                    readonly property real tileWidth: Math.floor(Math.min((width - 3 * spacing) / 4, 270 * Design.u))
                    readonly property real tileHeight: Math.round(tileWidth * 338 / 241)
                    width: parent.width
                    spacing: Theme.smallGap
                    Repeater {
                        model: script.certificates
                        Picture {
                            id: certificate
                            required property string modelData
                            required property int index
                            width: tiles.tileWidth
                            height: tiles.tileHeight
                            radius: Theme.smallRadius
                            address: modelData
                            Rectangle { anchors.centerIn: remove; width: Math.round(68 * Design.u); height: width; radius: width / 2; color: Theme.shade }
                            IconButton {
                                id: remove
                                anchors { right: parent.right; top: parent.top; margins: -Theme.smallGap }
                                icon: "x"
                                hint: "删除证书"
                                size: 44 * Design.u
                                color: Theme.nightInk
                                onClicked: script.OnDelete(certificate.index)
                            }
                        }
                    }
                    AddTile { width: tiles.tileWidth; height: tiles.tileHeight; text: "添加证书"; onClicked: script.OnOpenAlbum() }
                }
            }
            CertificationStep {
                number: 3
                title: "学习和工作经历"
                done: script.hasExperience
                InputArea {
                    id: experience
                    width: parent.width
                    lines: 5
                    maximumLength: 2000
                    placeholder: "在哪里学琴，教过多久"
                    onEdited: script.StudentExceptice = experience.text
                }
            }
        }
    }
    PushButton {
        id: submit
        anchors { left: parent.left; right: parent.right; bottom: parent.bottom; margins: Theme.pagePadding; bottomMargin: Theme.pagePadding + form.buttonLift }
        text: "提交"
        busy: script.sending
        onClicked: script.OnSubmitClick()
    }
}
