Kaldrun/Diffuse
