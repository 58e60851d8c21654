#pragma once
#include "shell/Load.h"
#include "webapi/ExcelAccess.h"

/// A teacher's offer, the page "BasicDetail": cover, name, summary, monthly price and the pictures of the album. It
/// sets subPrice::prices, for the plan picker and the trial.
class BasicDetail : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int teacherId MEMBER m_teacherId NOTIFY teacherIdChanged)
    Q_PROPERTY(LoadState *load READ load CONSTANT) // empty for a teacher who isn't open
    Q_PROPERTY(QString cover READ cover NOTIFY offerChanged)
    Q_PROPERTY(QString name READ name NOTIFY offerChanged)
    Q_PROPERTY(QString summary READ summary NOTIFY offerChanged)
    Q_PROPERTY(QString price READ price NOTIFY offerChanged)
    Q_PROPERTY(bool offersTrial READ offersTrial NOTIFY offerChanged)
    Q_PROPERTY(QStringList Deimag READ Deimag NOTIFY offerChanged) // the pictures' addresses
public:
    static constexpr const char *PageName = "BasicDetail";

    Q_INVOKABLE static void OnReturnClick();

    LoadState *load() { return &m_load; }
    QString cover() const { return m_offer.BasicDetail_CoverImg; }
    QString name() const { return m_offer.BasicDetail_Organization; }
    QString summary() const { return m_offer.BasicDetail_Summary; }
    QString price() const { return "订阅：" + m_offer.BasicDetail_MonthPrice + "/月"; }
    bool offersTrial() const { return m_offer.BasicDetail_OpenExperience == "1"; }
    QStringList Deimag() const;
    void Awake() override;

signals:
    void teacherIdChanged();
    void offerChanged();

private:
    /// No row, or the teacher's one.
    using Rows = QList<BasicDetailData>;
    void SetData(const BasicDetailData &offer);
    static void SetDatas(const QString &workbook, qint64 teacherId, const Rows &rows);

    int m_teacherId = 0;
    Load<Rows> m_load{this};
    BasicDetailData m_offer;
};
