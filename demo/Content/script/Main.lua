-- The scripted game begins here. The host calls the global functions of this file by name.
require("Calls")
require("Network")
require("Panel")
require("LoginScreen")
require("LobbyScreen")

local BackKey = 27

-- Everything the start needs is loaded: show the first screen.
function Main()
  LuaHelper.GetResManager():LoadOriginalScene("Riverside", function()
    LoginScreen.Show()
    LuaHelper.GetResManager():EndNotify()
    LuaHelper.GetGameManager():SetViewLoaderAutoRemove()
    LuaHelper.GetLuaManager():SetLuaLoadComplete()
  end, function(progress)
    LuaHelper.GetGameManager():SetViewProgress(progress)
  end)
end

function LaunchKeyHandler(key)
  if key == BackKey and Panel.Top then
    Panel.Top.OnBack()
  end
end

function OnPauseStateChange(paused)
end

function OnQuit()
  Network.Close()
end

function GetDefaultPosName(position)
  return ({ "族长", "长老", "族人" })[position] or ""
end
