#include "library/catalogue/LibraryPages.h"

#include "engine/Pages.h"
#include "shell/MusicSelect.h"

static const PageEntry libraryTab{"Musics", "Library/LibraryTab", Pages::Tab};

void LibraryPages::TypeMusic(const QString &name)
{
    m_label = name;
    emit labelChanged();
}

void LibraryPages::openSub(int number, const QString &label, const char *name)
{
    pagenum = std::exchange(*sum, number);
    TypeMusic(label);
    MusicSelect::ButtonScene(name);
}

void LibraryPages::openCategory(int number, const char *label, const char *key)
{
    MusicTypeName = key;
    openSub(number, label, "PopMove");
}

void LibraryPages::wodeyuequClick()
{
    openSub(1, "MusicTagcollect", "wodeyuequChild");
    pagenum = 2;
}

void LibraryPages::sousuoClick() { openSub(2, m_label, "sousuoChild"); }

void LibraryPages::jichuzhishiClick()
{
    sum = 9;
    TypeMusic("MusicTag");
    MusicSelect::ButtonScene("jiaochengChild");
}
