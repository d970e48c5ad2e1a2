Kaldrun/XuLieAdd
