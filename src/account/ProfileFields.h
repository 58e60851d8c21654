#pragma once
// How fields of the user's record are written and shown.
#include <QDate>
#include <QStringList>

namespace ProfileFields {

/// The values of `Sex`.
enum Sex { NotShown = 0, Male = 1, Female = 2 };
QString genderText(int sex);

/// "2012年3月4日"; empty for a birthday that is not set.
QString birthdayText(QDate birthday);
int ageOn(QDate day, QDate birthday);

/// Whether the province has districts in place of cities.
bool isMunicipality(const QString &province);
QString addressText(const QString &province, const QString &city);
/// Such an address as it is shown: "新疆 伊犁". Not every region is a "省", nor all in it a "市" or "区".
QString placeText(QString address);

/// The pieces of `DetailsImg` in their order; "null" stands for a place without a picture.
QStringList albumPieces(const QString &detailsImg);
/// The server paths among those pieces.
QStringList albumPictures(const QString &detailsImg);
QString albumText(const QStringList &paths);

}
