KPX/Charactors/Char-BRDF-Local
