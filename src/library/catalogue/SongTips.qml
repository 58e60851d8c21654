import Lists

// The tips of the library's song lists.
PullTips {
    pullUpFrom: 1
    releaseToRefresh: "加载更多中 ..."
    releaseForMore: "加载更多"
    failed: "加载失败，请重试"
}
