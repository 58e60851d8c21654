#pragma once
#include "media/capture/StartVideo.h"
#include "works/editor/Drafts.h"
#include "works/editor/Recording.h"

/// The video of the work in the editor: gives the recorder its orders, and keeps the replay at the roll's time.
class WorkVideo {
public:
    enum Order { Record = 1, StopRecording, PlayReplay, PauseReplay, SeekReplay, OpenReplay };

    /// Begins without a video.
    void begin(StartVideo *recorder);
    void restore(const Drafts::Work &draft);
    /// Fills in the work's offset and lengths, and the path of a new video. Of a take that is under way, as far as it has come.
    void store(Drafts::Work &work) const;
    /// The take has failed: the work goes on without a video.
    void giveUp();
    void deleteFile();

    /// Does nothing for a work without video.
    void ViderOrder(Order order);
    /// Notes where the roll's time 0 lies in the video, as soon as the camera's clock runs.
    void align(const game5_Play::Recording::FirstKey &key);
    /// Each frame of a playback: starts a replay whose video begins later than the roll.
    void follow();
    /// The roll's time for a place in the video; negative before the roll's start.
    static double rollSecondsAt(double videoSeconds) { return videoSeconds - StartVideo::PlayFirstNote / 1000; }

    /// From the roll's time to the video's end.
    double secondsLeft() const;
    bool isFinishing() const { return m_recorder->phase() == StartVideo::Finishing; }
    bool hasTake() const { return isFinishing() || !StartVideo::FilePathVideo.isEmpty(); }

private:
    StartVideo *m_recorder = nullptr;
    double m_timeSum = 0; // the roll's time when the recording stopped, in seconds
    bool m_isReplayDue = false;
};
