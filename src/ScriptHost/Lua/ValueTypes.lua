-- Vectors, rotations and colours for scripts: plain tables with the components at 1, 2, 3 and 4. Working with them never calls the host.
-- The host recognises a value by its metatable, so each type's instance metatable goes into a global where the host looks for it.

local engine = Engine
if not engine or not engine.Vector2 then
  print("No static code gen yet, ignore SarvilValueType:reg !!! ")
  return
end

local abs, acos, cos, max, min, sin, sqrt = math.abs, math.acos, math.cos, math.max, math.min, math.sin, math.sqrt
local error, rawget, rawset, setmetatable, tostring, type = error, rawget, rawset, setmetatable, tostring, type
local format = string.format

local degreesPerRadian = 57.29578
local radiansPerDegree = 0.01745329
local epsilon = 0.00001
local infinity = 1 / 0
local rootOfHalf = 0.7071067811865475244008443621048490
local pi = 3.14159265358979323846264338327950

local function clamp(v, lo, hi)
  lo, hi = lo or 0, hi or 1
  return v < lo and lo or v > hi and hi or v
end

local function lerpf(a, b, t) return a + (b - a) * clamp(t) end

local function isNear(a, b) return abs(a - b) < epsilon end

-- Puts a type in the place of the bound one. Its table holds the static functions; "instance" is the metatable of its values.
local function define(name, ...)
  local raw = engine[name]
  local instance = { __typename = name }
  local static = { __typename = name, __raw = raw, __fullname = rawget(raw, "__fullname") }
  local get, set, place = {}, {}, {}
  for i, component in ipairs({ ... }) do place[component] = i end

  function instance.__index(v, key)
    local i = place[key]
    if i then return v[i] end
    local method = rawget(instance, key)
    if method then return method end
    local getter = get[key]
    if getter then return getter(v) end
    error("Not found " .. tostring(key), 2)
  end

  function instance.__newindex(v, key, value)
    local i = place[key]
    if i then
      rawset(v, i, value)
      return
    end
    local setter = set[key]
    if not setter then error("Not found " .. tostring(key), 2) end
    setter(v, value)
  end

  function static.__index(t, key)
    local getter = get[key]
    if getter then return getter(t) end
    error("Not found " .. tostring(key), 2)
  end

  function static.__call(_, ...) return static.New(...) end

  return static, instance, get, set
end

-- The host's static functions stay available where the script has none of that name.
local function publish(name, static, instance)
  for key, value in pairs(getmetatable(static.__raw)) do
    if type(value) == "function" and key:find("^[A-Z]") and rawget(static, key) == nil then static[key] = value end
  end
  setmetatable(static, static)
  engine[name] = static
  _G["Engine." .. name .. ".Instance"] = instance
end

-- Rotation matrices -----------------------------------------------------------------------------------------------------------

local Matrix3x3 = { __typename = "Matrix3x3" }
Matrix3x3.__index = Matrix3x3

function Matrix3x3.New() return setmetatable({ 1, 0, 0, 0, 1, 0, 0, 0, 1 }, Matrix3x3) end

-- A rotation by radians around a unit axis.
function Matrix3x3:SetAxisAngle(axis, angle)
  local x, y, z = axis[1], axis[2], axis[3]
  local s, c = sin(angle), cos(angle)
  local t = 1 - c
  self[1], self[2], self[3] = t * x * x + c, t * x * y - s * z, t * x * z + s * y
  self[4], self[5], self[6] = t * x * y + s * z, t * y * y + c, t * y * z - s * x
  self[7], self[8], self[9] = t * x * z - s * y, t * y * z + s * x, t * z * z + c
  return self
end

-- Vector3 ---------------------------------------------------------------------------------------------------------------------

local Vector3, vector3, get, set = define("Vector3", "x", "y", "z")

local function new3(x, y, z) return setmetatable({ x, y, z }, vector3) end

function Matrix3x3:Mul(v)
  local x, y, z = v[1], v[2], v[3]
  return new3(self[1] * x + self[2] * y + self[3] * z, self[4] * x + self[5] * y + self[6] * z, self[7] * x + self[8] * y + self[9] * z)
end

local function rotated(direction, axis, angle) return Matrix3x3.New():SetAxisAngle(axis, angle):Mul(direction) end

function Vector3.New(x, y, z) return new3(x or 0, y or 0, z or 0) end

function get.back() return new3(0, 0, -1) end
function get.down() return new3(0, -1, 0) end
function get.forward() return new3(0, 0, 1) end
function get.left() return new3(-1, 0, 0) end
function get.one() return new3(1, 1, 1) end
function get.right() return new3(1, 0, 0) end
function get.up() return new3(0, 1, 0) end
function get.zero() return new3(0, 0, 0) end
function get.magnitude(v) return Vector3.Magnitude(v) end
function get.sqrMagnitude(v) return Vector3.SqrMagnitude(v) end
function get.normalized(v) return Vector3.Normalize(v) end

function vector3.__eq(a, b) return isNear(a[1], b[1]) and isNear(a[2], b[2]) and isNear(a[3], b[3]) end
function vector3.__unm(a) return new3(-a[1], -a[2], -a[3]) end
function vector3.__add(a, b) return new3(a[1] + b[1], a[2] + b[2], a[3] + b[3]) end
function vector3.__sub(a, b) return new3(a[1] - b[1], a[2] - b[2], a[3] - b[3]) end
function vector3.__div(a, b) return new3(a[1] / b, a[2] / b, a[3] / b) end

function vector3.__mul(a, b)
  if type(b) == "number" then return new3(a[1] * b, a[2] * b, a[3] * b) end
  if type(a) == "number" then return new3(a * b[1], a * b[2], a * b[3]) end
  error(format("unexpect type of arguments, got %s,%s", type(a), type(b)), 2)
end

function vector3.__tostring(v) return format("Vector3(%f,%f,%f)", v[1], v[2], v[3]) end
vector3.ToString = vector3.__tostring

function vector3:Set(x, y, z) self[1], self[2], self[3] = x or 0, y or 0, z or 0 end
function vector3:Normalize() Vector3.Normalized(self) end
function vector3:Scale(b) return Vector3.Scale(self, b) end

function Vector3.Mul(v, s) v[1], v[2], v[3] = v[1] * s, v[2] * s, v[3] * s end
function Vector3.Div(v, s) v[1], v[2], v[3] = v[1] / s, v[2] / s, v[3] / s end
function Vector3.Add(v, b) v[1], v[2], v[3] = v[1] + b[1], v[2] + b[2], v[3] + b[3] end
function Vector3.Sub(v, b) v[1], v[2], v[3] = v[1] - b[1], v[2] - b[2], v[3] - b[3] end

function Vector3.Clone(v) return new3(v[1], v[2], v[3]) end
function Vector3.SqrMagnitude(v) return v[1] * v[1] + v[2] * v[2] + v[3] * v[3] end
function Vector3.Magnitude(v) return sqrt(v[1] * v[1] + v[2] * v[2] + v[3] * v[3]) end
function Vector3.Dot(a, b) return a[1] * b[1] + a[2] * b[2] + a[3] * b[3] end
function Vector3.Distance(a, b) return Vector3.Magnitude(a - b) end
function Vector3.Min(a, b) return new3(min(a[1], b[1]), min(a[2], b[2]), min(a[3], b[3])) end
function Vector3.Max(a, b) return new3(max(a[1], b[1]), max(a[2], b[2]), max(a[3], b[3])) end
function Vector3.Scale(a, b) return new3(a[1] * b[1], a[2] * b[2], a[3] * b[3]) end

function Vector3.Cross(a, b)
  return new3(a[2] * b[3] - a[3] * b[2], a[3] * b[1] - a[1] * b[3], a[1] * b[2] - a[2] * b[1])
end

-- Changes the vector itself; a vector almost without length becomes zero.
function Vector3.Normalized(v)
  local length = Vector3.Magnitude(v)
  if length == 1 then return v end
  if length > epsilon then Vector3.Div(v, length) else v:Set(0, 0, 0) end
  return v
end

function Vector3.Normalize(v) return Vector3.Normalized(Vector3.Clone(v)) end

function Vector3.Angle(a, b)
  return acos(clamp(Vector3.Dot(Vector3.Normalize(a), Vector3.Normalize(b)), -1, 1)) * degreesPerRadian
end

function Vector3.Lerp(a, b, t) return a + (b - a) * t end

-- Some direction at right angles to a unit vector.
function Vector3.OrthoNormalVector(n)
  if abs(n[3]) > rootOfHalf then
    local length = sqrt(n[2] * n[2] + n[3] * n[3])
    return new3(0, -n[3] / length, n[2] / length)
  end
  local length = sqrt(n[1] * n[1] + n[2] * n[2])
  return new3(-n[2] / length, n[1] / length, 0)
end

function Vector3.Slerp(a, b, t)
  if t <= 0 then return Vector3.Clone(a) end
  if t >= 1 then return Vector3.Clone(b) end
  local lengthA, lengthB = Vector3.Magnitude(a), Vector3.Magnitude(b)
  if lengthA < epsilon or lengthB < epsilon then return Vector3.Lerp(a, b, t) end
  local cosine = Vector3.Dot(a, b) / (lengthA * lengthB)
  if cosine > 1 - epsilon then return Vector3.Lerp(a, b, t) end

  local direction = a / lengthA
  if cosine < -1 + epsilon then
    direction = rotated(direction, Vector3.OrthoNormalVector(direction), pi * t)
  else
    direction = rotated(direction, Vector3.Normalize(Vector3.Cross(a, b)), acos(cosine) * t)
  end
  return direction * lerpf(lengthA, lengthB, t)
end

function Vector3.MoveTowards(a, b, distance)
  local way = b - a
  local length = Vector3.Magnitude(way)
  if length > distance and length ~= 0 then return a + way * (distance / length) end
  return Vector3.Clone(b)
end

local function moveTowards(from, to, step)
  if abs(to - from) <= step then return to end
  return from < to and from + step or from - step
end

-- Angles in radians.
function Vector3.RotateTowards(a, b, maxAngle, maxLength)
  local lengthA, lengthB = Vector3.Magnitude(a), Vector3.Magnitude(b)
  if lengthA <= epsilon or lengthB <= epsilon then return Vector3.MoveTowards(a, b, maxLength) end
  local cosine = Vector3.Dot(a, b) / (lengthA * lengthB)
  if cosine > 1 - epsilon then return Vector3.MoveTowards(a, b, maxLength) end

  local direction = a / lengthA
  if cosine < -1 + epsilon then
    direction = rotated(direction, Vector3.OrthoNormalVector(direction), maxAngle)
  else
    direction = rotated(direction, Vector3.Normalize(Vector3.Cross(a, b)), min(maxAngle, acos(cosine)))
  end
  return direction * moveTowards(lengthA, lengthB, maxLength)
end

-- Makes the vectors unit vectors at right angles to each other.
function Vector3.OrthoNormalize(u, v, w)
  Vector3.Normalized(u)
  Vector3.Sub(v, Vector3.Project(v, u))
  Vector3.Normalized(v)
  if not w then return end
  Vector3.Sub(w, Vector3.Project(w, u))
  Vector3.Sub(w, Vector3.Project(w, v))
  Vector3.Normalized(w)
end

-- Approaches the target like a damped spring, without overshooting. The caller keeps the velocity between calls.
function Vector3.SmoothDamp(current, target, velocity, smoothTime, maxSpeed, deltaTime)
  maxSpeed = maxSpeed or infinity
  deltaTime = deltaTime or engine.Runtime.Current.Clock.DeltaTime
  smoothTime = max(smoothTime, epsilon)
  local w = 2 / smoothTime
  local k = w * deltaTime
  local e = 1 / (1 + k + 0.48 * k * k + 0.235 * k * k * k)

  local change = Vector3.ClampMagnitude(current - target, maxSpeed * smoothTime)
  local temp = (velocity + change * w) * deltaTime
  local newVelocity = (velocity - temp * w) * e
  local result = current - change + (change + temp) * e
  if Vector3.Dot(target - current, result - target) > 0 then
    result, newVelocity = Vector3.Clone(target), new3(0, 0, 0)
  end
  velocity:Set(newVelocity[1], newVelocity[2], newVelocity[3])
  return result, velocity
end

function Vector3.ClampMagnitude(v, length)
  if Vector3.SqrMagnitude(v) > length * length then return Vector3.Normalize(v) * length end
  return Vector3.Clone(v)
end

function Vector3.Reflect(direction, normal) return direction - normal * (2 * Vector3.Dot(normal, direction)) end

function Vector3.Project(v, onto)
  local square = Vector3.SqrMagnitude(onto)
  if square < epsilon then return new3(0, 0, 0) end
  return onto * (Vector3.Dot(v, onto) / square)
end

function Vector3.ProjectOnPlane(v, normal) return v - Vector3.Project(v, normal) end

publish("Vector3", Vector3, vector3)

-- Color -----------------------------------------------------------------------------------------------------------------------

local Color, color
Color, color, get, set = define("Color", "r", "g", "b", "a")

function Color.New(r, g, b, a) return setmetatable({ r or 0, g or 0, b or 0, a or 1 }, color) end

for name, value in pairs({
  red = { 1, 0, 0, 1 }, green = { 0, 1, 0, 1 }, blue = { 0, 0, 1, 1 }, white = { 1, 1, 1, 1 }, black = { 0, 0, 0, 1 },
  yellow = { 1, 0.9215686, 0.01568628, 1 }, cyan = { 0, 1, 1, 1 }, magenta = { 1, 0, 1, 1 },
  gray = { 0.5, 0.5, 0.5, 1 }, grey = { 0.5, 0.5, 0.5, 1 }, clear = { 0, 0, 0, 0 },
}) do
  get[name] = function() return Color.New(value[1], value[2], value[3], value[4]) end
end

function get.grayscale(c) return 0.299 * c[1] + 0.587 * c[2] + 0.114 * c[3] end

local function toLinear(v)
  if v <= 0.04045 then return v / 12.92 end
  return v < 1 and ((v + 0.055) / 1.055) ^ 2.4 or v ^ 2.4
end

local function toGamma(v)
  if v <= 0 then return 0 end
  if v <= 0.0031308 then return 12.92 * v end
  return v <= 1 and 1.055 * v ^ 0.41666 - 0.055 or v ^ 0.41666
end

function get.linear(c) return Color.New(toLinear(c[1]), toLinear(c[2]), toLinear(c[3]), c[4]) end
function get.gamma(c) return Color.New(toGamma(c[1]), toGamma(c[2]), toGamma(c[3]), c[4]) end

function color.__add(a, b) return Color.New(a[1] + b[1], a[2] + b[2], a[3] + b[3], a[4] + b[4]) end
function color.__sub(a, b) return Color.New(a[1] - b[1], a[2] - b[2], a[3] - b[3], a[4] - b[4]) end
function color.__div(a, b) return Color.New(a[1] / b, a[2] / b, a[3] / b, a[4] / b) end
function color.__eq(a, b) return a[1] == b[1] and a[2] == b[2] and a[3] == b[3] and a[4] == b[4] end
function color.__tostring(c) return format("Color(%f,%f,%f,%f)", c[1], c[2], c[3], c[4]) end

function color.__mul(a, b)
  if type(a) == "number" then a, b = b, a end
  if type(b) == "number" then return Color.New(a[1] * b, a[2] * b, a[3] * b, a[4] * b) end
  return Color.New(a[1] * b[1], a[2] * b[2], a[3] * b[3], a[4] * b[4])
end

function Color.Lerp(a, b, t) return Color.New(lerpf(a[1], b[1], t), lerpf(a[2], b[2], t), lerpf(a[3], b[3], t), lerpf(a[4], b[4], t)) end

publish("Color", Color, color)

-- Vector2 ---------------------------------------------------------------------------------------------------------------------

local Vector2, vector2
Vector2, vector2, get, set = define("Vector2", "x", "y")

local function new2(x, y) return setmetatable({ x, y }, vector2) end

function Vector2.New(x, y) return new2(x or 0, y or 0) end

function get.one() return new2(1, 1) end
function get.zero() return new2(0, 0) end
function get.up() return new2(0, 1) end
function get.down() return new2(0, -1) end
function get.right() return new2(1, 0) end
function get.left() return new2(-1, 0) end
function get.magnitude(v) return Vector2.Magnitude(v) end
function get.sqrMagnitude(v) return v[1] * v[1] + v[2] * v[2] end
function get.normalized(v) return v / Vector2.Magnitude(v) end

function vector2.__add(a, b) return new2(a[1] + b[1], a[2] + b[2]) end
function vector2.__sub(a, b) return new2(a[1] - b[1], a[2] - b[2]) end
function vector2.__unm(a) return new2(-a[1], -a[2]) end
function vector2.__div(a, b) return new2(a[1] / b, a[2] / b) end
function vector2.__eq(a, b) return isNear(a[1], b[1]) and isNear(a[2], b[2]) end

function vector2.__mul(a, b)
  if type(a) == "number" then a, b = b, a end
  return new2(a[1] * b, a[2] * b)
end

function vector2.__tostring(v) return format("Vector2(%f,%f)", v[1], v[2]) end
vector2.ToString = vector2.__tostring

function vector2:Set(x, y) self[1], self[2] = x, y end

function Vector2.Magnitude(v) return sqrt(v[1] * v[1] + v[2] * v[2]) end

function Vector2.Normalize(v)
  local length = Vector2.Magnitude(v)
  v[1], v[2] = v[1] / length, v[2] / length
  return v
end

function Vector2.SqrMagnitude(v) return v.sqrMagnitude end
function Vector2.Dot(a, b) return a[1] * b[1] + a[2] * b[2] end
function Vector2.Distance(a, b) return Vector2.Magnitude(a - b) end
function Vector2.Min(a, b) return new2(min(a[1], b[1]), min(a[2], b[2])) end
function Vector2.Max(a, b) return new2(max(a[1], b[1]), max(a[2], b[2])) end
function Vector2.Scale(a, b) return new2(a[1] * b[1], a[2] * b[2]) end
function Vector2.Reflect(direction, normal) return direction - normal * (2 * Vector2.Dot(normal, direction)) end
function Vector2.ClampMagnitude(v, length) return v * (v.magnitude > length and length / v.magnitude or 1) end

-- t is clamped to 0..1.
function Vector2.Lerp(a, b, t) return a + (b - a) * clamp(t) end

publish("Vector2", Vector2, vector2)

-- Vector4 ---------------------------------------------------------------------------------------------------------------------

local Vector4, vector4
Vector4, vector4, get, set = define("Vector4", "x", "y", "z", "w")

local function new4(x, y, z, w) return setmetatable({ x, y, z, w }, vector4) end

function Vector4.New(x, y, z, w) return new4(x or 0, y or 0, z or 0, w or 0) end

function get.one() return new4(1, 1, 1, 1) end
function get.zero() return new4(0, 0, 0, 0) end
function get.sqrMagnitude(v) return v[1] * v[1] + v[2] * v[2] + v[3] * v[3] + v[4] * v[4] end
function get.magnitude(v) return sqrt(v.sqrMagnitude) end
function get.normalized(v) return v / v.magnitude end

function vector4.__add(a, b) return new4(a[1] + b[1], a[2] + b[2], a[3] + b[3], a[4] + b[4]) end
function vector4.__sub(a, b) return new4(a[1] - b[1], a[2] - b[2], a[3] - b[3], a[4] - b[4]) end
function vector4.__unm(a) return new4(-a[1], -a[2], -a[3], -a[4]) end
function vector4.__div(a, b) return new4(a[1] / b, a[2] / b, a[3] / b, a[4] / b) end
function vector4.__eq(a, b) return isNear(a[1], b[1]) and isNear(a[2], b[2]) and isNear(a[3], b[3]) and isNear(a[4], b[4]) end

function vector4.__mul(a, b)
  if type(a) == "number" then a, b = b, a end
  return new4(a[1] * b, a[2] * b, a[3] * b, a[4] * b)
end

function vector4.__tostring(v) return format("Vector4(%f,%f,%f,%f)", v[1], v[2], v[3], v[4]) end
vector4.ToString = vector4.__tostring

function vector4:Set(x, y, z, w) self[1], self[2], self[3], self[4] = x, y, z, w end

function Vector4.Magnitude(v) return v.magnitude end
function Vector4.SqrMagnitude(v) return v.sqrMagnitude end
function Vector4.Dot(a, b) return a[1] * b[1] + a[2] * b[2] + a[3] * b[3] + a[4] * b[4] end
function Vector4.Distance(a, b) return (a - b).magnitude end
function Vector4.Min(a, b) return new4(min(a[1], b[1]), min(a[2], b[2]), min(a[3], b[3]), min(a[4], b[4])) end
function Vector4.Max(a, b) return new4(max(a[1], b[1]), max(a[2], b[2]), max(a[3], b[3]), max(a[4], b[4])) end
function Vector4.Scale(a, b) return new4(a[1] * b[1], a[2] * b[2], a[3] * b[3], a[4] * b[4]) end
function Vector4.Project(v, onto) return onto * (onto.sqrMagnitude < epsilon and 0 or Vector4.Dot(v, onto) / onto.sqrMagnitude) end

-- A copy of length 1; a vector almost without length gives zero.
function Vector4.Normalize(v) return v.magnitude > epsilon and v.normalized or new4(0, 0, 0, 0) end

-- t is clamped to 0..1.
function Vector4.Lerp(a, b, t) return a + (b - a) * clamp(t) end

function Vector4.MoveTowards(a, b, distance)
  local length = Vector4.Distance(a, b)
  if length > distance and length ~= 0 then return a + (b - a) * (distance / length) end
  return b * 1
end

publish("Vector4", Vector4, vector4)

-- Quaternion ------------------------------------------------------------------------------------------------------------------

-- The host's own members of a rotation, before this type takes its place.
local host = _G["Engine.Quaternion.Instance"]

local Quaternion, quaternion
Quaternion, quaternion, get, set = define("Quaternion", "x", "y", "z", "w")

local function newQ(x, y, z, w) return setmetatable({ x, y, z, w }, quaternion) end

function Quaternion.New(x, y, z, w) return newQ(x or 0, y or 0, z or 0, w or 0) end

function get.identity() return newQ(0, 0, 0, 1) end
function get.eulerAngles(q) return host.eulerAngles[1](q) end
function set.eulerAngles(q, degrees) host.eulerAngles[2](q, degrees) end

local function rotate(q, v)
  local x, y, z, w = q[1], q[2], q[3], q[4]
  local vx, vy, vz = v[1], v[2], v[3]
  local tx, ty, tz = 2 * (y * vz - z * vy), 2 * (z * vx - x * vz), 2 * (x * vy - y * vx)
  return new3(vx + w * tx + y * tz - z * ty, vy + w * ty + z * tx - x * tz, vz + w * tz + x * ty - y * tx)
end

-- Rotates a vector, or combines two rotations; into "result" when one is given.
function quaternion.__mul(a, b, result)
  if b.__typename == "Vector3" then return rotate(a, b) end
  result = result or newQ(0, 0, 0, 0)
  local ax, ay, az, aw = a[1], a[2], a[3], a[4]
  local bx, by, bz, bw = b[1], b[2], b[3], b[4]
  result[1] = aw * bx + ax * bw + ay * bz - az * by
  result[2] = aw * by + ay * bw + az * bx - ax * bz
  result[3] = aw * bz + az * bw + ax * by - ay * bx
  result[4] = aw * bw - ax * bx - ay * by - az * bz
  return result
end

function quaternion.__div(a, b) return newQ(a[1] / b, a[2] / b, a[3] / b, a[4] / b) end
function quaternion.__eq(a, b) return Quaternion.Dot(a, b) > 0.999999 end
function quaternion.__tostring(q) return format("Quaternion(%f,%f,%f,%f)", q[1], q[2], q[3], q[4]) end

function quaternion:Set(x, y, z, w) self[1], self[2], self[3], self[4] = x, y, z, w end

-- Radians and the axis.
function quaternion:ToAngleAxis()
  local angle = 2 * acos(clamp(self[4], -1, 1))
  local square = 1 - self[4] * self[4]
  if isNear(angle, 0) or square <= 0 then return angle, new3(1, 0, 0) end
  local length = sqrt(square)
  return angle, new3(self[1] / length, self[2] / length, self[3] / length)
end

function quaternion:SetFromToRotation(from, to) host.SetFromToRotation(self, from, to) end
function quaternion:SetLookRotation(view, up) host.SetLookRotation(self, view, up or Vector3.up) end

function Quaternion.Clone(q) return newQ(q[1], q[2], q[3], q[4]) end
function Quaternion.Dot(a, b) return a[1] * b[1] + a[2] * b[2] + a[3] * b[3] + a[4] * b[4] end
function Quaternion.Inverse(q) return newQ(-q[1], -q[2], -q[3], q[4]) / Quaternion.Dot(q, q) end
function Quaternion.Mul(a, b) quaternion.__mul(a, b, a) end

-- Degrees, one by one or as a vector.
function Quaternion.Euler(x, y, z)
  if type(x) == "table" then x, y, z = x[1], x[2], x[3] end
  x, y, z = x * radiansPerDegree / 2, y * radiansPerDegree / 2, z * radiansPerDegree / 2
  return newQ(0, sin(y), 0, cos(y)) * newQ(sin(x), 0, 0, cos(x)) * newQ(0, 0, sin(z), cos(z))
end

function Quaternion.Normalize(q) return q / sqrt(Quaternion.Dot(q, q)) end

function Quaternion.Lerp(a, b, t)
  local sign = Quaternion.Dot(a, b) < 0 and -1 or 1
  return Quaternion.Normalize(newQ(a[1] + t * (sign * b[1] - a[1]), a[2] + t * (sign * b[2] - a[2]),
    a[3] + t * (sign * b[3] - a[3]), a[4] + t * (sign * b[4] - a[4])))
end

function Quaternion.Slerp(a, b, t)
  t = clamp(t)
  local cosine = Quaternion.Dot(a, b)
  local sign = 1
  if cosine < 0 then cosine, sign = -cosine, -1 end
  if cosine >= 0.95 then return Quaternion.Lerp(a, b, t) end
  local angle = acos(cosine)
  local s = sin(angle)
  local fromA, fromB = sin((1 - t) * angle) / s, sign * sin(t * angle) / s
  return newQ(a[1] * fromA + b[1] * fromB, a[2] * fromA + b[2] * fromB, a[3] * fromA + b[3] * fromB, a[4] * fromA + b[4] * fromB)
end

publish("Quaternion", Quaternion, quaternion)
