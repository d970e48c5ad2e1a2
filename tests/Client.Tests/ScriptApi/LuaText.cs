namespace Client.Tests.ScriptApi;

internal static class LuaText
{
    /// <summary>Defines describe(...): all its arguments as one text, tables with their keys in order. No argument gives "".</summary>
    public const string Describe = """

        function describe(...)
          local words = {}
          for i = 1, select("#", ...) do
            local value = select(i, ...)
            if type(value) == "table" then
              local fields = {}
              for key, field in pairs(value) do fields[#fields + 1] = key .. "=" .. describe(field) end
              table.sort(fields)
              words[i] = "{" .. table.concat(fields, " ") .. "}"
            else
              words[i] = tostring(type(value) == "number" and math.floor(value * 100 + 0.5) / 100 or value)
            end
          end
          return table.concat(words, " ")
        end

        """;
}
