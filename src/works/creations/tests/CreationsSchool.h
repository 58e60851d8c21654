#pragma once
#include "base/Files.h"
#include "library/song/tests/SongSchool.h"
#include "testing/TestWork.h"
#include "works/creations/LoadContent.h"
#include "works/editor/Drafts.h"

#include <QDir>

/// A school for the tests of my creations and of publishing. Its pupil has no works yet.
struct CreationsSchool : SongSchool {
    using Work = Drafts::Work;

    explicit CreationsSchool(Options options = {}) : SongSchool(std::move(options))
    {
        if (!HttpApi::IsLogin())
            return;
        for (const Work &work : worksOnServer())
            HttpApi::CreativeDelete(work.Id);
    }

    static Drafts drafts() { return Drafts(SeverLoad::LocalAllPaths); }

    /// As the editor saves one. Its video shows the number of each frame (see TestWork).
    Work saveDraft(const QString &title, bool withVideo = false)
    {
        Work draft;
        draft.CreateTime = QDateTime({2024, 3, 5}, {9, 7}).addSecs(60 * m_saved++);
        draft.Id = drafts().freeId(draft.CreateTime);
        draft.UserId = SeverLoad::PianoUser.Id;
        draft.HeadLine = title;
        draft.SecretCode = 31;
        Drafts::setKeys(draft, TestWork::steadyKeys(10));
        if (withVideo) {
            draft.VideoUrl = SeverLoad::LocalAllPaths + QString("/recording_%1.mp4").arg(draft.Id);
            QFile::copy(TestWork{.videoSeconds = 1}.videoFile(*this), draft.VideoUrl);
            draft.VideoTime = 1000;
            draft.VideoOffset = 2345 * 1000;
        }
        drafts().write(draft);
        return draft;
    }

    void openCreations(const QString &tab = {})
    {
        Pages::get().open("CreationCetren");
        if (!tab.isEmpty())
            tap(tab);
        settle();
    }

    /// A long press, until the work's actions have come up.
    bool hold(const QString &words)
    {
        if (!waitFor(words))
            return false;
        run(0.4);
        const QPointF point = middleOf(find(words));
        mouse(QEvent::MouseButtonPress, point);
        const bool opened = waitInRealTime([] { return Pages::get().isOpen("CreatePulish"); });
        mouse(QEvent::MouseButtonRelease, point);
        return opened;
    }

    static QList<Work> worksOnServer() { return HttpApi::CreativeGetList({1, 100, {}}).value().Data.value(); }

    /// As the account switch does.
    static void become(const QString &telephone)
    {
        SeverLoad::setUser(HttpApi::Login({"piano123", telephone, {}}).value().PAUser.value());
    }

private:
    int m_saved = 0;
};
