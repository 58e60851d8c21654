#pragma once

namespace ToolBox {

/// The millisecond clock that the older text link and the older live classes share. Main thread only.
struct YCTool {
    /// Counts from 0 to 1,000,000 and starts over; the chat screen moves it on.
    static inline double BeiJingTime = 0;
    /// 3 once the piano has reported its clock set.
    static inline int isGetBeijingtime = 0;
    /// Taken off the clock when a batch is stamped.
    static inline double lossTime = 1;
};

}
