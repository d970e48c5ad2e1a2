-- The scripts' share of the host's frame for the target: its place at the top edge, and a bar that is red only for a foe.
local Timer = require("core/Timer")
local TopEdge = require("screens/TopEdge")

local TargetFrame = {}

local Friend, Foe = Engine.Color(0.44, 0.64, 0.34, 1), Engine.Color(0.78, 0.33, 0.24, 1)
local MonstersHead, SecondsBetweenLooks = "monsterHead_13", 0.05

-- The frame is part of the battle panel, and is looked after for as long as `hud` is open.
function TargetFrame.Adopt(hud, frame)
  local bar = frame:FindChild("oldGrp/Slider/Fill"):GetComponent(Engine.Image)
  local portrait = frame:FindChild("oldGrp/oImgHead"):GetComponent(Engine.Image)
  local stopLooking

  local function ForgetFriend()
    if stopLooking then stopLooking() end
    stopLooking = nil
    if not Tolk.IsNull(bar) then bar.Color = Foe end
  end

  -- The host tells when a player comes into the frame, but not when a monster takes his place.
  hud:Listen("PlayerSelected", function()
    bar.Color = Friend
    stopLooking = stopLooking or Timer.Every(SecondsBetweenLooks, function()
      if portrait.Sprite and portrait.Sprite.Name == MonstersHead then ForgetFriend() end
    end)
  end)
  hud:Listen("TargetFrameChanged", function(isShown)
    if not isShown then ForgetFriend() end
    -- The host says it beforehand, and also for targets that then get no frame.
    Timer.After(0, function() TopEdge.Fill("Target", not Tolk.IsNull(frame) and frame.IsActive and frame or nil) end)
  end)
  hud:Own(function()
    TopEdge.Fill("Target", nil)
    ForgetFriend()
  end)
  ForgetFriend()
end

return TargetFrame
