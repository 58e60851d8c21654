#pragma once
// Lists of song folders, to which nothing leads.
#include "engine/RecordList.h"
#include "older/songfolders/SongFolders.h"
#include "shell/Load.h"

/// The song folders of one category, level by level: the chosen levels, or all four when none is chosen.
class LocalSongList : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("base of the lists")
    Q_PROPERTY(QAbstractItemModel *songs READ songs CONSTANT)
    Q_PROPERTY(LoadState *load READ load CONSTANT)
public:
    QAbstractItemModel *songs() { return &m_songs; }
    LoadState *load() { return &m_load; }
    Q_INVOKABLE bool isLevelChosen(int level) const;
    Q_INVOKABLE void setLevel(int level, bool chosen);

protected:
    static QString Filepath();
    void list(const QString &category, SongFolders::Metadata form);
    void clear() { show({}); }
    static void leave(const QString &page);

private:
    void show(QList<SongFolders::Song> folders);

    QList<SongFolders::Song> m_folders;
    RecordList<SongFolders::Song> m_songs{this};
    Load<QList<SongFolders::Song>> m_load{this};
};

/// The page "MusicAllPopular": the folders in "Sing/Popular".
class MusicAllPopular : public LocalSongList {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void PopularMusic() { list("Popular", SongFolders::Metadata::Lines); }
    Q_INVOKABLE void DestoryPopluarMusic() { clear(); }
    Q_INVOKABLE void ReturnClick() { leave("MusicAllPopular"); }
    void Awake() override { PopularMusic(); }
};

/// The page "MusicAllClass": the folders in "Sing/ClassicalMusic".
class MusicAllClass : public LocalSongList {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void ClassMusic() { list("ClassicalMusic", SongFolders::Metadata::Lines); }
    Q_INVOKABLE void DestoryClassMusic() { clear(); }
    Q_INVOKABLE void ReturnClick() { leave("MusicAllClass"); }
    void Awake() override { ClassMusic(); }
};

/// The page "MusicAllFilm": the folders in "Sing/Film".
class MusicAllFilm : public LocalSongList {
    Q_OBJECT
    QML_ELEMENT
public:
    Q_INVOKABLE void FilmMusic() { list("Film", SongFolders::Metadata::Lines); }
    Q_INVOKABLE void DestoryFilmMusic() { clear(); }
    Q_INVOKABLE void ReturnClick() { leave("MusicAllFilm"); }
    void Awake() override { FilmMusic(); }
};

/// The page "MusicAllPop": the folders that the download of a category has filled, and that download.
class MusicAllPop : public LocalSongList {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QStringList categories READ categories CONSTANT)
    Q_PROPERTY(QStringList labels READ labels CONSTANT)
    Q_PROPERTY(QString category MEMBER m_category NOTIFY categoryChanged)
    Q_PROPERTY(bool downloading MEMBER m_downloading NOTIFY downloadingChanged)
public:
    Q_INVOKABLE void SingAllMusic(const QString &name);
    Q_INVOKABLE void DestoryMusic() { clear(); }
    Q_INVOKABLE void download();
    Q_INVOKABLE void ReturnClick();
    void Awake() override { SingAllMusic(categories().first()); }

    static QStringList categories() { return SongFolders::categories(); }
    static QStringList labels();

signals:
    void categoryChanged();
    void downloadingChanged();

private:
    QString m_category;
    bool m_downloading = false;
};
