Kaldrun/UIImageRT
