#pragma once
#include "engine/SceneScript.h"
#include "engine/Statics.h"

/// The ways within the song library's tab: which of its sub-pages is shown, and which was before. All songs are the tab
/// itself; the others are pages on it. Each page that offers such a way has one of these scripts.
class LibraryPages : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString label READ label NOTIFY labelChanged)
public:
    static inline SceneStatic<int> sum;               ///< the number of the sub-page that the user is in
    static inline SceneStatic<int> pagenum;           ///< the `sum` to go back to
    static inline SceneStatic<QString> MusicTypeName; ///< the category asked for, until the category grid takes it

    Q_INVOKABLE static void yuquALLClick() { openSub(0, "MusicTagall", {}); }
    Q_INVOKABLE static void wodeyuequClick();
    /// The search lies over the page that opened it, which is as it was when the search closes.
    Q_INVOKABLE static void sousuoClick();
    Q_INVOKABLE static void ShowAllPop() { openCategory(3, "MusicTagpop", "pop-hits"); }
    Q_INVOKABLE static void ShowAllClassical() { openCategory(4, "MusicTagclass", "classical-music"); }
    Q_INVOKABLE static void ShowAllFilm() { openCategory(5, "MusicTagfilm", "film-tv"); }
    Q_INVOKABLE static void ShowPopular() { openCategory(6, "MusicTagpopular", "most-popular"); }
    Q_INVOKABLE static void ShowAllGames() { openCategory(7, "MusicTaggame", "games"); }
    Q_INVOKABLE static void ShowAllAsianPop() { openCategory(8, "MusicTagasgain", "asian-pop"); }
    Q_INVOKABLE static void ShowAllAutoPlay() { openCategory(12, "MusicTagauto", "autoplay"); }
    Q_INVOKABLE static void jichuzhishiClick();

    /// Marks the category label of that name.
    static void TypeMusic(const QString &name);
    static QString label() { return s_label; }

    LibraryPages();

signals:
    void labelChanged();

private:
    static void openCategory(int number, const char *label, const char *key);
    static void openSub(int number, const QString &label, const QString &page);
    static void noteReturnToTab();

    static inline SceneStatic<QString> s_label;
    static inline base::Event<> s_labelChanged;
};
