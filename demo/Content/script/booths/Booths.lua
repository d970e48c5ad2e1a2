-- The booths of the fairground, by the column Booth of scene/sceneNpc.csv. Each module has a function Open, which runs
-- when its keeper has been heard out.
return {
  Ring = require("booths/Ring"),
  StrawMan = require("booths/StrawMan"),
  Wardrobe = require("booths/Wardrobe"),
  Photo = require("booths/Photo"),
  Shop = require("booths/Shop"),
  Weather = require("booths/WeatherHouse"),
  Theatre = require("booths/Theatre"),
  Notices = require("booths/NoticeBoard"),
}
