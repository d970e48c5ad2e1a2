-- The booths of the fairground, by the column Booth of scene/sceneNpc.csv. Each module has a function Open, which runs
-- when its keeper has been heard out.
return {
  Theatre = require("booths/Theatre"),
}
