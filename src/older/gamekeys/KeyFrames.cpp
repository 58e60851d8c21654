#include "older/gamekeys/KeyFrames.h"

#include "older/link/LineFields.h"

std::optional<KeyFrames::Key> KeyFrames::read(QByteArrayView frame)
{
    constexpr int PedalKey = 89, SomeForce = 250;
    if (frame.size() != Length || !frame.endsWith("FCFD"))
        return {};
    bool isNumber = true;
    const auto number = [&](int from, int length) {
        const auto value = fieldOf(frame, from, length, 16);
        isNumber &= value.has_value();
        return value.value_or(0);
    };
    const auto key = number(4, 2);
    if (key < 1 || key > PedalKey)
        return {};
    Key event;
    event.KeyId(uint8_t(key));
    if (frame.startsWith("FADF")) {
        event.Dynamics = uint16_t(number(6, 4));
        event.Time = number(10, 6);
        event.Id = uint16_t(number(16, 2));
    } else {
        const auto type = frame.sliced(6, 2);
        isNumber &= frame.startsWith("FAFB") && (type == "AA" || type == "BA");
        event.Dynamics = type == "AA" ? SomeForce : 0;
        event.Time = number(8, 6);
    }
    return isNumber ? std::optional(event) : std::nullopt;
}

QList<KeyFrames::Key> KeyFrames::take(QByteArray &text, QByteArrayView head)
{
    QList<Key> keys;
    qsizetype at = 0;
    while (at + Length <= text.size()) {
        const auto frame = QByteArrayView(text).sliced(at, Length);
        const auto key = read(frame);
        if (key && frame.startsWith(head))
            keys.append(*key);
        at += key ? Length : 1;
    }
    text.remove(0, at);
    return keys;
}
