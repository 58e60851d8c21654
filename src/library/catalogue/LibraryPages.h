#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

/// The ways within the song library's tab: which of its sub-pages is shown, and which was before.
class LibraryPages : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString label READ label NOTIFY labelChanged)
public:
    static inline SceneStatic<int> sum;               ///< the number of the sub-page that the user is in
    static inline SceneStatic<int> pagenum;           ///< the `sum` to go back to
    static inline SceneStatic<QString> MusicTypeName; ///< the category of the category grid

    Q_INVOKABLE void yuquALLClick() { openSub(0, "MusicTagall", "yuepuChild"); }
    Q_INVOKABLE void wodeyuequClick();
    Q_INVOKABLE void sousuoClick();
    Q_INVOKABLE void ShowAllPop() { openCategory(3, "MusicTagpop", "pop-hits"); }
    Q_INVOKABLE void ShowAllClassical() { openCategory(4, "MusicTagclass", "classical-music"); }
    Q_INVOKABLE void ShowAllFilm() { openCategory(5, "MusicTagfilm", "film-tv"); }
    Q_INVOKABLE void ShowPopular() { openCategory(6, "", "most-popular"); }
    Q_INVOKABLE void ShowAllGames() { openCategory(7, "MusicTaggame", "games"); }
    Q_INVOKABLE void ShowAllAsianPop() { openCategory(8, "MusicTagasgain", "asian-pop"); }
    Q_INVOKABLE void ShowAllAutoPlay() { openCategory(12, "MusicTagauto", "autoplay"); }
    Q_INVOKABLE void jichuzhishiClick();

    /// Marks the category label of that name.
    void TypeMusic(const QString &name);
    QString label() const { return m_label; }

signals:
    void labelChanged();

private:
    void openCategory(int number, const char *label, const char *key);
    void openSub(int number, const QString &label, const char *name);
    QString m_label;
};
