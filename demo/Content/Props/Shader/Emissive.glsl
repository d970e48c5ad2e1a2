Kaldrun/Emissive
