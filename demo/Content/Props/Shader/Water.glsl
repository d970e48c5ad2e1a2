Kaldrun/Water
