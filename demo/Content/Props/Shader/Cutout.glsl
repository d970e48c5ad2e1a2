Kaldrun/Cutout
