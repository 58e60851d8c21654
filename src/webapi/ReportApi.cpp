#include "webapi/ReportApi.h"

#include "webapi/ApiCalls.h"

namespace QK::WebAPI::Client {

using namespace calls;

Reply<bool> ReportApi::AddReport(const UserReport &report) { return P<bool>(u"/Report/Add"_s, report); }

}
