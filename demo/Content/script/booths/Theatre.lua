-- A short play, in which the hero has a part.
local BoothCard = require("screens/BoothCard")
local Hero = require("game/Hero")
local Lang = require("core/Lang")
local Story = require("game/Story")

local Theatre = {}

local Play = 4

function Theatre.Open()
  Story.Watch(Play, function()
    -- A broken link ends the play too.
    if Hero.Id() == 0 then return end
    BoothCard:Open({
      title = Lang.Text("theatre.title"),
      note = Lang.Text("theatre.note"),
      gold = { label = Lang.Text("theatre.again"), click = Theatre.Open },
    })
  end)
end

return Theatre
