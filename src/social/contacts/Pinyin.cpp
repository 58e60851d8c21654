#include "social/contacts/Pinyin.h"

#include <QHash>
#include <unicode/translit.h>

#include <memory>
#include <mutex>

namespace {

class Readings {
public:
    QString of(char32_t character)
    {
        const std::lock_guard lock(m_mutex);
        QString &reading = m_known[character];
        if (reading.isNull()) {
            icu::UnicodeString text{UChar32(character)};
            if (m_toLatin)
                m_toLatin->transliterate(text);
            reading = QString::fromUtf16(text.getBuffer(), text.length()).toUpper();
        }
        return reading;
    }

private:
    static icu::Transliterator *makeTransliterator()
    {
        UErrorCode error = U_ZERO_ERROR;
        return icu::Transliterator::createInstance("Han-Latin/Names; Latin-ASCII", UTRANS_FORWARD, error);
    }

    std::mutex m_mutex;
    const std::unique_ptr<icu::Transliterator> m_toLatin{makeTransliterator()};
    QHash<char32_t, QString> m_known;
};

}

QString Pinyin::spelled(const QString &name)
{
    static Readings readings;
    const bool isLele = name.startsWith("乐乐"); // a nickname; the family name 乐 is read Yue
    QString latin;
    for (const char32_t character : name.toUcs4())
        latin += (isLele && character == U'乐' ? "LE" : readings.of(character)) + ' ';
    return latin;
}

QString Pinyin::initialOf(const QString &spelledName)
{
    const bool isLetter = !spelledName.isEmpty() && spelledName[0] >= u'A' && spelledName[0] <= u'Z';
    return isLetter ? spelledName.left(1) : QStringLiteral("#");
}
