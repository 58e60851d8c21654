#pragma once
#include "shell/Load.h"

#include <QImage>

/// One cover picture and its upload, which begins at once. The form and a submission share it, so it goes on when the
/// form is closed. Another picture is another WorkCover: a late reply can't be taken for that of the wrong picture.
class WorkCover : public QObject {
public:
    using Done = std::function<void(const Fetched<QString> &serverPath)>;

    explicit WorkCover(QImage picture);

    const QImage &picture() const { return m_picture; }
    /// Gives the server's path, at once if it is known. An upload that has failed, or fails now, is tried once more.
    void whenUploaded(Done done);

private:
    void upload();

    const QImage m_picture;
    QString PictureBase64; // the server's path
    bool m_uploading = false, m_mayRepeat = false;
    Done m_waiting;
};
