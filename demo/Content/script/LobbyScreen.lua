-- The village square: who is here, how the link does, and the way out.
LobbyScreen = {}

local EchoSeconds = 1
local RetrySeconds = 2
local RowHeight = 56
local DegreesPerSecond = 30

local function Now()
  return Engine.Runtime.Current.Clock.RealTime
end

local function FillRoster(panel, villagers)
  local list = panel:Find("Roster/List/Content")
  local row = panel:Find("Roster/List/Content/Row")
  for i, villager in ipairs(villagers) do
    local line = Engine.SceneObject.Copy(row, list.Transform, false)
    line.Transform.AnchoredPosition = Engine.Vector2(0, -(i - 1) * RowHeight)
    line:FindChild("Name"):GetComponent(Engine.Text).Value = villager[2]
    line:FindChild("Level"):GetComponent(Engine.Text).Value = villager[3] .. " 级"
    line:SetActive(true)
  end
  list.Transform.SizeDelta = Engine.Vector2(0, #villagers * RowHeight)
  panel:SetText("Roster/Title", "村民 " .. #villagers)
end

-- You, on the pier in front of the village, turning slowly.
local function PlaceFigure(panel)
  LuaHelper.GetResManager():LoadPrefab("Props/Villager", "Villager", function(template)
    if Tolk.IsNull(panel.root) then return end
    local figure = Engine.SceneObject.Copy(template, Engine.SceneObject.Find("Stage").Transform, false)
    panel.figure = figure
    figure.Transform.LocalEulerAngles = Engine.Vector3(0, 180, 0)
    figure:AddComponent(UpdateComponent).OnLuaUpdateHandle = function()
      figure.Transform:Rotate(Engine.Vector3(0, DegreesPerSecond * Engine.Runtime.Current.Clock.DeltaTime, 0))
    end
  end)
end

function LobbyScreen.Show(name, greeting)
  Panel.Open("UI/Builds/Lobby", "Lobby", function(panel)
    panel:SetText("Greeting", greeting)
    PlaceFigure(panel)

    -- A timer ends when its function answers false.
    local function Echo()
      if Network.IsOpen() then Server.Echo(Network.connection, Now()) end
      return not Tolk.IsNull(panel.root)
    end
    local function ShowLink(state)
      panel:SetText("Link/State", ({ open = "已连接", closed = "连接断开", failed = "连不上服务器", busy = "服务器忙" })[state] or "正在连接……")
      if state ~= "open" then panel:SetText("Link/Time", "") end
    end

    -- A link that breaks is made again, for as long as somebody is here.
    local OnLink
    local function Retry()
      if not Tolk.IsNull(panel.root) and Network.state == "closed" then
        ShowLink("opening")
        Network.OpenAgain(OnLink)
      end
    end
    function OnLink(state)
      ShowLink(state)
      if state == "open" then return Network.Greet(name) end
      LuaTimer.Add(RetrySeconds * 1000, Retry)
    end
    Network.Listen(OnLink)

    function Answers.Entered(connection, allowed, text)
      panel:SetText("Greeting", text)
    end
    function Answers.Echoed(connection, time)
      -- What came just before the link broke is still delivered.
      if not Network.IsOpen() then return end
      panel:SetText("Link/Time", string.format("%.1f ms", (Now() - time) * 1000))
    end
    function Answers.Roster(connection, villagers)
      FillRoster(panel, villagers)
    end

    ShowLink("open")
    Server.AskRoster(Network.connection, 100)
    LuaTimer.Add(0, EchoSeconds * 1000, Echo)

    panel:OnClick("Buttons/Reconnect", function()
      if Network.IsOpen() then Network.Break() else Retry() end
    end)
    panel:OnClick("Buttons/Error", function()
      error("这是一个故意的错误")
    end)
    panel:OnClick("Buttons/Quit", function() Engine.Runtime.Current:Quit() end)
    panel.OnBack = function()
      if panel.figure then Engine.EngineObject.Destroy(panel.figure) end
      panel:Close()
      Network.Close()
      LoginScreen.Show()
    end
  end)
end
