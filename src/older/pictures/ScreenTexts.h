#pragma once
#include "engine/Routine.h"
#include "webapi/ToolImage.h"

#include <QPointer>
#include <QQuickItem>

/// Pictures of the screen as Base64 text, for a scene's routines. Nothing starts them: today's pictures travel as files.
class ScreenTexts : public ToolBox::ToolImage {
public:
    static inline QString lineImageString; ///< the last picture of a row
    static inline bool lineScreenshotIsRun = false;

    /// That part of the screen as JPEG, once the present frame has been drawn. `isLine`: into `lineImageString`, otherwise into
    /// `imageString`.
    static Routine Screenshot(int x, int y, int width, int height, bool isLine);
    /// A part of one item as PNG, into `imageString`. Nothing when the item goes meanwhile.
    static Routine CaptureCamera(QPointer<QQuickItem> camera, QRectF rect);
};
