#pragma once
#include "engine/Statics.h"
#include "library/textbooks/ShelfBook.h"

/// The shelf of textbooks (page "jiaochengChild") with the book that is open. The page keeps its state, so a book opens at
/// once the second time and downloads go on when it is closed.
class Course : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int bookCount READ bookCount CONSTANT)
    Q_PROPERTY(ShelfBook *book MEMBER m_book NOTIFY bookChanged) // the last one opened; never null
    Q_PROPERTY(View view MEMBER m_view NOTIFY viewChanged)
public:
    static constexpr const char *PageName = "jiaochengChild";
    enum View { Shelf, Book, Preface };
    Q_ENUM(View)

    // Of the book that was opened last
    static inline SceneStatic<QString> PersonName; ///< its author
    static inline SceneStatic<QString> PersonHead; ///< the author's picture

    Course();

    // By their places on the shelf
    int bookCount() const { return int(m_books.size()); }
    Q_INVOKABLE ShelfBook *bookAt(int index) const { return m_books.value(index); }
    Q_INVOKABLE void openBook(int index);

    Q_INVOKABLE void ReturnClick() { setView(Shelf); }
    Q_INVOKABLE void UpdateLoad() { m_book->reload(); }
    Q_INVOKABLE void DownloadAll();
    Q_INVOKABLE void OnPrefaceClick();
    Q_INVOKABLE void closePreface() { setView(Book); }
    Q_INVOKABLE void openCourseMenu();

signals:
    void bookChanged();
    void viewChanged();

private:
    void setView(View view);
    void forgetDownloads();

    QList<ShelfBook *> m_books;
    ShelfBook *m_book = nullptr;
    View m_view = Shelf;
};
