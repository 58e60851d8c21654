#pragma once
#include "account/SeverLoad.h"
#include "lists/PagedList.h"
#include "webapi/ExcelAccess.h"

struct DataCreateCom : PagedList<ReviewData> {
    explicit DataCreateCom(SceneScript *owner) : PagedList(owner, {.firstWindow = All, .step = All, .renumbers = false}) {}
};

/// The comments on one work that the user's workbook holds (page "CeatComment"). None are listed while there is a network:
/// the server once supplied them then. Comments can't be posted here.
class CeatComment : public SceneScript {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ListSource *comments READ comments CONSTANT)
public:
    static constexpr const char *PageName = "CeatComment";
    static constexpr const char *Sheet = "Sheet121";
    /// Holds the avatars that are named by a nickname.
    static QString filepath() { return SeverLoad::LocalAllPaths + "/AllCreate"; }

    void Awake() override;
    ListSource *comments() { return &CreateCommentData; }

private:
    DataCreateCom CreateCommentData{this};
};
