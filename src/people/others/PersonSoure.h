#pragma once
#include "lists/PagedList.h"

/// The published works of one user, as they are kept in the store "PersonCreativeCenter".
struct PersonViewCreative {
    qint64 UserID = 0;
    QList<QK::WebAPI::Client::ViewCreativeCenter> ViewsPersons;
    QK_FIELDS(UserID, ViewsPersons)
};

/// The works on a user's page.
struct PersonSoure : PagedList<QK::WebAPI::Client::ViewCreativeCenter> {
    explicit PersonSoure(SceneScript *owner) : PagedList(owner) {}

    /// Shows the stored works of this user at once, then the server's.
    void load(qint64 userId);
};
