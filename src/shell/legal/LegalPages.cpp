#include "engine/Pages.h"

static const PageEntry legalPages[] = {
    {"UserAgreement", "Shell/UserAgreementPage"},
    {"PrivacyPolicy", "Shell/PrivacyPolicyPage"},
};
