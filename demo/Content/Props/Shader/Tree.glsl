Kaldrun/Tree
