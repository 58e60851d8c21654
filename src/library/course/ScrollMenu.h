#pragma once
#include "engine/RecordList.h"
#include "engine/SceneScript.h"
#include "webapi/Json.h"

/// The course menu: eight groups that unfold, each by itself, and lead to pages of the one lesson.
class ScrollMenu : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QAbstractItemModel *groups READ groups CONSTANT)
public:
    static constexpr const char *PageName = "Jiaochen";

    ScrollMenu();

    /// Unfolds or folds a group.
    Q_INVOKABLE void ImageClick(int group);
    // The lesson at the start of its first, second and third chapter
    Q_INVOKABLE void StartClick() { openLesson(0); }
    Q_INVOKABLE void ChildClick() { openLesson(4); }
    Q_INVOKABLE void ChildClick1() { openLesson(6); }
    Q_INVOKABLE void openLesson(int page);

    QAbstractItemModel *groups() { return &m_groups; }

private:
    struct Group {
        QString title;
        QVariantList lessons; ///< maps of page, heading and summary
        bool unfolded = false;
        QK_FIELDS(title, lessons, unfolded)
    };
    RecordList<Group> m_groups{this};
};
