Kaldrun/Terrain3
