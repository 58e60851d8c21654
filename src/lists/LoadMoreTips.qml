import Lists

// The plainer kind of list: it is only pulled up, and only while there is more.
PullTips {
    pullDown: false
    pullUpFrom: 1
    onlyWhileMore: true
    releaseForMore: "Release to Load More"
    loadingMore: "Loading ..."
    noMore: ""
}
