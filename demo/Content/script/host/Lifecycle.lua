-- The host calls the globals of this folder by name. They only pass the news on, or answer from the game's state.
-- This file: the program's start and end, the back key and the socket.
local Events = require("core/Events")
local Keys = require("core/Keys")
local Lang = require("core/Lang")
local Link = require("net/Link")
local RichText = require("core/RichText")
local Sound = require("core/Sound")
local World = require("game/World")

function Main()
  local tip = Engine.SceneObject.Find("oLoadingTips")
  if tip then tip:GetComponent(Engine.Text).Value = Lang.Text("login.title") end

  World.ShowLoginView(function()
    Keys.Watch()
    RichText.OfferEmotes()
    Sound.KeepHitReady()
    Events.Emit("Started")
    LuaHelper.GetResManager():EndNotify()
    LuaHelper.GetGameManager():SetViewLoaderAutoRemove()
    Export2Lua.LuaLoadComplete()
  end, Export2Lua.SetViewProcess)
end

function OnQuit()
  Link.Close()
end

function OnPauseStateChange(isPaused) end

-- The back key is the only one that the host hands over.
function LaunchKeyHandler(key)
  Events.Emit("BackKey")
end

Network = { OnSocket = Link.OnSocket }
