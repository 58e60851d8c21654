import Older

ReplyComsPage { ofSong: true }
