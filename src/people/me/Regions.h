#pragma once
#include <QStringList>

#include <optional>

/// A province of the region list, with what the picker offers in it: its cities, or a municipality's districts.
struct Province {
    QString Name;
    QStringList places;

    bool operator==(const Province &) const = default;
    /// Nothing unless the text is a region list with at least one province.
    static std::optional<QList<Province>> parseList(const QByteArray &json);
};
