#pragma once
// Where pictures and sound come from: the machine's devices, or their stand-ins. For the threads of Camera and Microphone.
#include "base/Cancel.h"
#include "media/capture/Samples.h"

#include <functional>

namespace capture {

/// Delivers until the token is raised. Throws when it can't begin or can't go on.
template <class Sample> using Source = std::function<void(const base::CancelToken &, const std::function<void(Sample)> &deliver)>;

std::vector<Source<Picture>> cameras();
/// Lets several have a device at once that only one may open, such as the chat's camera and a call that comes in over it:
/// the first films for all, and when it stops another goes on.
Source<Picture> shared(const QString &device, Source<Picture> film);
/// Throws when there is none.
void listen(const base::CancelToken &stop, const std::function<void(Sound)> &deliver);

/// What the test cameras show so long after their start: a metronome that is at its turn on every second.
QImage testPicture(int camera, double seconds);
/// And the tenth of a second that is heard with it, beginning at that tenth.
std::vector<qint16> testSound(qint64 tenth);

}
