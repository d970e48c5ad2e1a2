KPX/Scene/FlapDock
