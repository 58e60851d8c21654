#pragma once
#include "practice/judge/DefenSlider.h"
#include "practice/judge/Tally.h"
#include "practice/judge/timePointeMove.h"
#include "practice/results/RowPictures.h"
#include "webapi/Records.h"

/// The result of the last run: what its panel shows, and saving it.
class RunResult : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("a part of UIManger")
    Q_PROPERTY(bool isGraded READ isGraded NOTIFY gradeChanged)
    Q_PROPERTY(QString letter READ letter NOTIFY gradeChanged)
    Q_PROPERTY(int picture READ picture NOTIFY gradeChanged)
    /// Why the grade is lower than the playing was: the notes of the other hand, and what the pupil skipped, count too.
    Q_PROPERTY(QString remark READ remark NOTIFY gradeChanged)
    Q_PROPERTY(QList<qreal> barValues READ barValues NOTIFY barsChanged) // dynamics, right notes, right values
    Q_PROPERTY(QList<int> barLabels READ barLabels NOTIFY barsChanged)
    Q_PROPERTY(Saving saving READ saving NOTIFY savingChanged)
    Q_PROPERTY(RowPictures *pictures READ pictures CONSTANT)
public:
    enum Saving { Unsaved, Busy, Saved };
    Q_ENUM(Saving)

    explicit RunResult(QObject *parent);
    void Awake() override;
    void Update(double dt) override;

    /// Gives the sheet that the pictures of a save are taken of.
    std::function<std::unique_ptr<Sheet>()> sheetForPictures;
    /// The server's id of the last result that was saved here; 0 before.
    qint64 nowWorkID = 0;

    void show(const QString &musicalName, const Tally &tally, const QString &playedNoteText, timePointeMove::Hands hands);
    /// The song was only listened to: there is nothing to grade or to save.
    void showNoGrade();
    /// Saves the result on the server, and then its pictures on the device.
    Q_INVOKABLE void UpReport();
    /// Opens the page that hands the result in to teachers.
    Q_INVOKABLE void UpReportToTecher();

    static QString GetFilePath();
    static void CreateTextFile(const QString &file, const QString &fileName, const QString &strFileData);

    bool isGraded() const { return m_grade.has_value(); }
    QString letter() const { return QString::fromStdString(grade().letter()); }
    int picture() const { return grade().picture(); }
    QString remark() const { return m_remark; }
    int total() const { return grade().Grades(); }
    QString playedNoteText() const { return playInfo.PlayData; }
    QList<int> scores() const { return {grade().Grades_1, grade().Grades_2, grade().Grades_3}; }
    QList<qreal> barValues() const;
    QList<int> barLabels() const;
    Saving saving() const { return m_saving; }
    RowPictures *pictures() { return &m_pictures; }

signals:
    void gradeChanged();
    void barsChanged();
    void savingChanged();
    void prompted(const QString &text);

private:
    Grade grade() const { return m_grade.value_or(Grade()); }
    void setGrade(std::optional<Grade> grade);
    void setSaving(Saving saving);
    void SliderAnimi(double dt);

    QK::WebAPI::Client::PlayInfo playInfo;
    double gameTime = 0; // seconds since the screen opened or the last save
    std::optional<Grade> m_grade;
    std::array<DefenSlider, 3> defenSliderLiest;
    double m_barStepsDue = 0;
    QString m_musicalName, m_remark;
    int m_runNumber = 0; // a save's answer may come when the next run's result is shown
    Saving m_saving = Unsaved;
    RowPictures m_pictures{this};
};
