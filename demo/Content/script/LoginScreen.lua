-- Choose a server, give a name, enter.
LoginScreen = {}

local NameFile, GateFile = "name.txt", "gate.txt"
local SecondsToLeave = 3

-- The demo's servers take any free port; the file tells which one.
local function GateAddress()
  local records = GlobalExport.LoadDataFromLocal(GateFile)
  local host, port = string.match(records and records[1] or "", "(%S+) (%d+)")
  return host or "127.0.0.1", tonumber(port) or 7700
end

local function Remember(name)
  GlobalExport.OpenLocalFile(NameFile)
  GlobalExport.SaveDataToLocal(NameFile, name)
  GlobalExport.CloseLocalFile(NameFile)
end

function LoginScreen.Show()
  Panel.Open("UI/Builds/Login", "Login", function(panel)
    local servers = GlobalExport.GetGroupServers()
    local name = panel:Get("Card/Name", Engine.InputField)
    local remembered = GlobalExport.LoadDataFromLocal(NameFile)
    name.Text = remembered and remembered[1] or ""

    local function Choose(number)
      for i, server in ipairs(servers[1].servers) do
        panel:Show("Card/Server" .. i .. "/Mark", i == number)
      end
    end
    for i, server in ipairs(servers[1].servers) do
      panel:SetText("Card/Server" .. i .. "/Name", server.name)
      panel:OnClick("Card/Server" .. i, function() Choose(i) end)
    end
    Choose(1)

    local function Tell(text)
      panel:SetText("Card/Message", text)
    end

    local function Enter()
      if name.Text == "" then return Tell("先告诉我们你的名字") end
      if Network.state == "opening" then return end
      Remember(name.Text)
      Tell("正在连接……")
      local host, port = GateAddress()
      Network.Open(host, port, function(state)
        if state == "open" then
          Network.Greet(name.Text)
        elseif state == "busy" then
          Tell("服务器还没准备好,请稍候")
        else
          Tell("连不上服务器,请再试一次")
        end
      end)
    end
    panel:OnClick("Card/Enter", Enter)

    function Answers.Entered(connection, allowed, text)
      if not allowed then
        Tell(text)
        return Network.Close()
      end
      panel:Close()
      LobbyScreen.Show(name.Text, text)
    end

    -- One slip of the finger doesn't end the game.
    local askedAt = -math.huge
    panel.OnBack = function()
      local now = Engine.Runtime.Current.Clock.RealTime
      if now - askedAt < SecondsToLeave then return Engine.Runtime.Current:Quit() end
      askedAt = now
      Tell("再按一次离开  Press again to leave")
    end
  end)
end
