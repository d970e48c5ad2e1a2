/*
 * Holds the Lua reference that ScriptReference writes from the sources against what a running
 * world really offers to scripts. The reference is valid Lua, so the first two tests load it into
 * an empty environment and walk through the tables that this creates. The last test looks for
 * exact passages in the text, since types and comments leave no trace once the text has run.
 */
using Corelay.Reference;
using Sarvil;

namespace Client.Tests.ScriptApi;

[Collection("Runtime")]
public sealed class ScriptReferenceTests
{
    /// <summary>
    /// Written once for the class and only read by the tests, so every case sees the same text.
    /// </summary>
    private static readonly List<(string Name, string Text)> s_files = ScriptReference.Write(Path.Combine(Repository.Root, "src"));

    [Fact]
    public void The_reference_and_a_running_game_have_the_same_names()
    {
        using var world = new TestWorld();
        // The text reaches Lua as a global string. CalledByTheHost.lua stays out, because its
        // functions are for scripts to define and the game doesn't offer them.
        SarvilState.main!["reference"] =
            string.Join('\n', s_files.Where(file => file.Name != "CalledByTheHost.lua").Select(file => file.Text));
        var differences = (string?)world.Lua("""
            local described, fields, class = {}, {}
            setfenv(assert(loadstring(reference)), described)()
            for line in reference:gmatch("[^\n]+") do
              class = line:match("^%-%-%-@class (%S+)") or class
              local field = line:match("^%-%-%-@field ([%w_]+)")
              if field then fields[class .. "." .. field] = true end
            end

            local wrong, registry = {}, debug.getregistry()
            local function compare(path, written, running)
              local members = {}
              local function add(from)
                for name, value in pairs(from or {}) do
                  if not name:find("^__%l") and not name:find("^op_") then members[name] = value end
                end
              end
              if not rawget(running, "__raw") then add(registry[rawget(running, "__fullname") or ""]) end
              add(_G[path .. ".Instance"])
              add(getmetatable(running))
              add(running)
              for name, value in pairs(written) do
                if members[name] == nil then wrong[#wrong + 1] = "only in the reference: " .. path .. "." .. name
                elseif type(value) == "table" then compare(path .. "." .. name, value, members[name]) end
              end
              for name in pairs(members) do
                local isDescribed = written[name] ~= nil or fields[path .. "." .. name] or name == "ToString"
                if not isDescribed then wrong[#wrong + 1] = "only in the game: " .. path .. "." .. name end
              end
            end

            for name, value in pairs(_G) do
              if type(value) == "table" and rawget(value, "__fullname") then described[name] = described[name] or {} end
            end
            for name, value in pairs(described) do
              if _G[name] == nil then wrong[#wrong + 1] = "only in the reference: " .. name
              elseif type(value) == "table" then compare(name, value, _G[name]) end
            end
            return table.concat(wrong, "\n")
            """);
        // The differences double as the failure message, one line for each name.
        Assert.True(differences == "", differences);
    }

    [Fact]
    public void What_the_host_calls_on_scripts_hides_nothing_that_they_are_given()
    {
        using var world = new TestWorld();
        SarvilState.main!["reference"] = s_files.Single(file => file.Name == "CalledByTheHost.lua").Text;
        // A name is taken if the world already has a global of that name; if not, the assignment
        // stores nil and adds nothing. Main is the one overlap that is accepted. Any other would
        // mean that a script defining the function replaces something it was given.
        Assert.Equal("Main", world.Lua("""
            local described, taken = {}, {}
            setfenv(assert(loadstring(reference)), described)()
            for name in pairs(described) do taken[#taken + 1] = _G[name] and name end
            return table.concat(taken, " ")
            """));
    }

    /// <summary>
    /// The passages must occur letter for letter. Those of several lines also fix the order:
    /// description, parameters, result, function. The OnSocket case ends at the bracket and leaves
    /// its parameters open.
    /// </summary>
    [Theory]
    [InlineData("Game.lua",
        "an unknown id.\n---@param globalId integer\n---@return Engine.Vector3\nfunction Export2Lua.GetActorPos(globalId) end")]
    [InlineData("Game.lua", "---@param callback function|nil\nfunction Export2Lua.TrackScene(sceneId, x, z, callback) end")]
    [InlineData("Engine.lua", "---@field FieldOfView number # Vertical, in degrees.")]
    [InlineData("Engine.lua", "---@generic T\n---@param type T\n---@return T\nfunction Engine.SceneObject:AddComponent(type) end")]
    [InlineData("GlobalExport.lua", "---@param key_column? any\n---@return any ...\nfunction GlobalExport.LoadCSV(name, key_column) end")]
    [InlineData("CalledByTheHost.lua", "---@param paused boolean\nfunction OnPauseStateChange(paused) end")]
    [InlineData("CalledByTheHost.lua", "function Network.OnSocket(")]
    [InlineData("CalledByTheHost.lua", "function main() end")]
    [InlineData("CalledByTheHost.lua", "function GetItemQuality(itemId) end")]
    public void Types_and_comments_come_from_the_sources(string name, string part) =>
        Assert.Contains(part, s_files.Single(file => file.Name == name).Text);
}
