import QtQuick
import Social

// Reports what goes on in the live room `roomId` of the user `userId`.
ReportPage {
    property alias userId: form.userId
    property alias roomId: form.roomId
    title: "举报"
    script: form
    ReportContentForm { id: form }
}
