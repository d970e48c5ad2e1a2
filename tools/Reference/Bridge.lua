---@meta
-- What the script host itself gives the scripts. This file is kept by hand, in tools/Reference; a test holds it against a running game.

Engine = {}
Sarvil = {}

---Every object of a bound class.
---@class HostObject
local HostObject = {}

---@return string
function HostObject:ToString() end

---@return integer
function HostObject:GetHashCode() end

---@param other any
---@return boolean
function HostObject:Equals(other) end

---@return any
function HostObject:GetType() end

---Lets go of the host object now. The script's value reaches nothing afterwards.
function HostObject:Unlink() end

---An array of the host. Its elements count from 1.
---@class HostArray
---@field [integer] any
---@field Length integer
---@field Table any[] # A new table with the elements.
---@operator len: integer

---Pass `Tolk.out` in the place of an out argument. Its value comes back after the function's result.
---@class LuaOut

---Helpers for host types.
---@class Tolk
---@field out LuaOut
---@field version integer
Tolk = {}

---A script class on top of a host class. `instance.ctor` runs for each new object.
---@param base table
---@param static? table
---@param instance? table
---@return any
function Tolk.Class(base, static, instance) end

---A host delegate without arguments that calls the function.
---@param f function
---@return any
function Tolk.CreateAction(f) end

---Makes an object of any host type; nothing when no constructor fits the arguments.
---@param typeName string
---@param ... any
---@return any
function Tolk.CreateClass(typeName, ...) end

---The static members of any host type.
---@param typeName string
---@return any
function Tolk.GetClass(typeName) end

---An iterator for the generic "for" over a host collection.
---@param items any
---@return fun(): any
function Tolk.iter(items) end

---The text of a host object. Bytes become a string of the same length.
---@param object any
---@return string
function Tolk.ToString(object) end

---Shows an object as another of its types, to every script that holds it.
---@generic T
---@param object any
---@param class T
---@return T
function Tolk.As(object, class) end

---Whether a value is nil or an engine object that was destroyed.
---@param value any
---@return boolean
function Tolk.IsNull(value) end

---@param elementType table|string
---@param elements any[]
---@return HostArray
function Tolk.MakeArray(elementType, elements) end

---@param text string
---@return HostArray
function Tolk.ToBytes(text) end

---Timers, in milliseconds. Their time runs twice as fast as the game's.
LuaTimer = {}

---Calls back after the delay, and with a cycle again and again until the callback answers false.
---@param delay integer
---@param cycle integer
---@param callback fun(serial: integer): boolean?
---@return integer serial
---@overload fun(delay: integer, callback: fun(serial: integer)): integer
function LuaTimer.Add(delay, cycle, callback) end

---@param serial integer
function LuaTimer.Delete(serial) end

---Cancels every timer that the calling coroutine has added.
function LuaTimer.DeleteAll() end

---Coroutines that can wait for the engine.
sCoroutine = {}

---Starts a coroutine at once, up to its first yield.
---@param f function
---@return thread
function sCoroutine.create(f) end

---Waits for the next frame, for something that the engine does, or for the end of another coroutine.
---@param what? any
function sCoroutine.yield(what) end

---The same as `sCoroutine.yield`.
---@param what? any
function Engine.Yield(what) end

---Calls back when the wait is over. Only inside a coroutine.
---@param what any
---@param callback function
function Engine.Yieldk(what, callback) end

---Copies the members of the table at a dotted path into the globals. Fails at the first name that exists already.
---@param path string
function import(path) end

---Like `print`, as an error of the log.
---@param ... any
function printerror(...) end

---Like `print`, as a warning of the log.
---@param ... any
function warn(...) end
