#pragma once
#include <QString>

/// Names in the order of a Chinese address book. Any thread; the first call takes about 0.2 s, so not the main one.
namespace Pinyin {

/// The name in Latin capitals, with a blank after each character: "曾a" gives "ZENG A ". Characters are read as in family
/// names, only 乐乐 as LE LE; those without a reading stay as they are.
QString spelled(const QString &name);
/// "A" to "Z" for a spelled name, or else "#".
QString initialOf(const QString &spelledName);

}
