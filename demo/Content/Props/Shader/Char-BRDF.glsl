KPX/Charactors/Char-BRDF
