import QtQuick
import Social

// Reports the user `userId`.
ReportPage {
    property alias userId: form.userId
    title: "举报用户"
    script: form
    ReportUser { id: form }
}
