#pragma once
#include "messaging/ToolBox.h"
#include "webapi/HomeworkApi.h"

/// One row of the pupil's homework page: an open homework, a hand-in or a saved run. The fields of the card are those of
/// the homework, with the teacher as its real sender; a hand-in has only the teacher's name there.
/// For a hand-in and a run, `rhythm`, `timevalue` and `power` are the scores that were reached.
struct WorkData : ToolBox::Work {
    static constexpr const char *Open = "作业", *HandedIn = "作业历史", *Practised = "练习历史"; ///< the values of `type`

    WorkData() = default;
    explicit WorkData(const ToolBox::Work &card) : ToolBox::Work(card) {}

    int ID = 0;              ///< its place in its list
    int work_Homeworkid = 0; ///< the id of the card's message; 0 when no homework is answered
    int work_Id = 0;         ///< the saved result, like `practise_Id`
    QString music_Poster;    ///< an address for Picture
    QString music_Title, music_Composer;
    int music_Level = 0;
    int TeachID = 0;
    QString TeachImage;
    int practise_Id = 0, practise_Duation = 0, practise_Grade = 0;
    QString work_Remarks, work_Conent, work_Comment;
    int status = 0;        ///< a HomeWorkStatus
    QString work_mid;      ///< the song's id in decimal; empty without a song
    int work_Issubmit = 0; ///< 1 for a run that has been handed in
    QString type;
    QString paths;  ///< the song's folder on this device, if it has one
    QDateTime time; ///< when it was set, handed in or played
    QK_FIELDS_ON(ToolBox::Work, ID, work_Homeworkid, work_Id, music_Poster, music_Title, music_Composer, music_Level, TeachID,
                 TeachImage, practise_Id, practise_Duation, practise_Grade, work_Remarks, work_Conent, work_Comment, status,
                 work_mid, work_Issubmit, type, paths, time)

    /// What a hand-in for this open homework says of it.
    QK::WebAPI::Client::HomeWorkUser answer() const
    {
        QK::WebAPI::Client::HomeWorkUser answer;
        answer.TeacherID = TeachID;
        answer.HomeWorkID = work_Homeworkid;
        answer.MID = work_mid;
        answer.Content = work_Conent;
        return answer;
    }
};
