// filled by its folder
