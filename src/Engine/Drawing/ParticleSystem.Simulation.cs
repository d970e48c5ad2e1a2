/*
 * Simulates particles on the CPU and writes one Instance for each when drawing. Step first moves
 * the living ones and drops the dead, then emits what the passed time owes. The living fill the
 * first _count slots of _particles without gaps. For drawing, IsIn must run before Collect: it
 * reads Bounds, which leaves _placement behind, and stores _center. With LocalSpace, particles
 * stay in the system's space and are placed when drawn; otherwise EmitOne puts them into the world
 * at birth.
 */
using System.Numerics;

namespace Engine;

/// <summary>The particles themselves: born, moved and drawn.</summary>
public sealed partial class ParticleSystem
{
    /// <summary>
    /// Caps both the living particles and the debt in _owed, even when MaxCount is higher.
    /// </summary>
    private const int MaxParticles = 20_000;

    private Particle[] _particles = new Particle[16];
    private int _count;
    /// <summary>
    /// Seconds into the current run. Below 0 it acts as a delay: nothing is emitted until it passes
    /// 0.
    /// </summary>
    private float _time;
    /// <summary>
    /// The fraction of a particle carried to the next step, so that low rates still emit at short
    /// steps.
    /// </summary>
    private float _owed;
    /// <summary>
    /// State of the generator in Random; 0 means not yet seeded.
    /// </summary>
    private uint _random;

    /// <summary>As <see cref="Bounds"/> last found them, for <see cref="Collect"/> right after.</summary>
    private Vector3 _center;
    private Matrix4x4 _placement;

    public override Bounds Bounds
    {
        get
        {
            // Leaves _placement as it was, which does no harm because Collect draws nothing at a
            // count of 0.
            if (_count == 0)
                return new Bounds(Transform.Position, Vector3.Zero);
            Vector3 low = _particles[0].Place, high = low;
            float size = 0;
            foreach (ref readonly Particle particle in _particles.AsSpan(0, _count))
            {
                (low, high) = (Vector3.MinNative(low, particle.Place), Vector3.MaxNative(high, particle.Place));
                size = float.MaxNative(size, particle.Size);
            }

            // Starts at 1, so a curve that only shrinks particles does not shrink the box.
            float grown = 1;
            foreach (float factor in SizeOverLife)
                grown = float.MaxNative(grown, factor);
            // A square turned by 45 degrees reaches half its side times the root of 2 from its
            // centre. Size 2 without growth or stretch adds 2.84 to the box, 1.42 on each side,
            // where the corner reaches 1.414.
            var around = new Bounds((low + high) / 2, high - low + new Vector3(size * grown * Math.Max(1, Stretch) * 1.42f));
            _placement = LocalSpace ? Placement() : Matrix4x4.Identity;
            return LocalSpace ? around.Transformed(_placement) : around;
        }
    }

    private Vector3 OwnScale => ScalesWithHierarchy ? Transform.Scale : Transform.LocalScale;

    internal override void Step(float seconds)
    {
        seconds *= SimulationSpeed;
        if (seconds <= 0)
            return;
        // Before the check of IsPlaying, so particles already in flight live on after emission
        // ends, and before emitting, so newborn ones do not age in their first step.
        Move(seconds);
        if (!IsPlaying)
            return;
        float before = _time;
        _time += seconds;
        if (_time <= 0)
            return;
        // Cut to the part of the step inside the run. With Length 5 and a step from 4.9 to 5.1,
        // this emits for 4.9 to 5, and the call after the wrap for 0 to 0.1.
        EmitBetween(Math.Max(before, 0), Math.Min(_time, Length));
        if (_time < Length)
            return;
        if (!Loop)
        {
            IsPlaying = false;
            return;
        }

        // The lower limit keeps a Length of 0 from making the time NaN.
        _time %= Math.Max(Length, 0.01f);
        EmitBetween(0, _time);
    }

    internal override bool IsIn(in Frustum frustum, FrameData frame)
    {
        Bounds bounds = Bounds;
        _center = bounds.Center;
        return frustum.Sees(bounds);
    }

    internal override void Collect(DrawList list)
    {
        Span<Instance> room = _count == 0 ? [] : list.AddParticles(this, ShapeIn(list), SharedMaterial, _center, _count);
        if (room.IsEmpty)
            return;
        ref readonly Matrix4x4 placement = ref _placement;
        Vector4 tint = InstanceLook.Of(this, SharedMaterial!).Color;
        // Only the x scale counts for size. World particles had it multiplied in at birth.
        float size = LocalSpace ? placement.X.Length() : 1;
        (Vector3 right, Vector3 up) = Facing == ParticleFacing.Flat ? (Transform.Right, Transform.Forward) : list.ScreenAxes;
        // Up cross right points out of the quad's front, so a positive DepthOffset draws particles
        // nearer without changing the simulation.
        Vector3 nearer = Vector3.Cross(list.ScreenAxes.Up, list.ScreenAxes.Right) * DepthOffset;
        for (int i = 0; i < _count; i++)
        {
            ref readonly Particle particle = ref _particles[i];
            float age = particle.Age / particle.Life;
            Vector3 place = nearer + (LocalSpace ? Vector3.Transform(particle.Place, placement) : particle.Place);
            float across = particle.Size * size * (SizeOverLife.Length == 0 ? 1 : At(SizeOverLife, age));
            (float sin, float cos) = (0, 1);
            if (Facing == ParticleFacing.Velocity)
            {
                Vector3 way = Vector3.TransformNormal(particle.Velocity, placement);
                // The minus makes the quad's y axis follow the flight: moving right gives sin -1
                // and cos 0, and y becomes right. Flight straight along the view has no direction
                // here and leaves the quad upright.
                var onScreen = new Vector2(-Vector3.Dot(way, right), Vector3.Dot(way, up));
                if (onScreen.Length() is > 0 and var length)
                    (sin, cos) = (onScreen.X / length, onScreen.Y / length);
            }
            else if (particle.Rotation != 0)
            {
                (sin, cos) = MathF.SinCos(particle.Rotation * (MathF.PI / 180));
            }

            // Stretch lengthens y alone, which is the direction of flight when facing the
            // velocity.
            Vector3 x = ((right * cos) + (up * sin)) * across, y = ((up * cos) - (right * sin)) * (across * Stretch);
            Vector4 color = particle.Color * tint;
            if (ColorOverLife.Length > 0)
                color *= At(ColorOverLife, age);
            // Each row holds one coordinate of the x axis, the y axis and the place; the third
            // column is 0 because the shape is flat.
            room[i] = new Instance
            {
                X = new Vector4(x.X, y.X, 0, place.X),
                Y = new Vector4(x.Y, y.Y, 0, place.Y),
                Z = new Vector4(x.Z, y.Z, 0, place.Z),
                Color = color,
                Values = Frame(age),
            };
        }
    }

    /// <summary>Large particles of the world are cut to the outline of their texture.</summary>
    private Mesh ShapeIn(DrawList list)
    {
        const float LeastSize = 1.5f;
        // Size.Y is the upper end of the size range, before scale and growth. A sheet of several
        // frames is excluded because an outline of the whole texture does not fit a single frame.
        bool mayBeCut = Size.Y >= LeastSize && FrameColumns * FrameRows == 1 && !list.Camera.Orthographic && Overrides is null;
        return mayBeCut && SharedMaterial is { Shader: { ShowsTextureAsItIs: true }, MainTexture.Outline: { } outline }
            ? outline.Mesh
            : Runtime.Current.Drawing.ParticleQuad;
    }

    private void Move(float seconds)
    {
        int kept = 0;
        Vector3 fall = Gravity == 0 ? Vector3.Zero : Down() * (Gravity * seconds);
        // Exponential, so two half steps slow a particle as much as one whole step.
        float slowing = Drag == 0 ? 1 : MathF.Exp(-Drag * seconds);
        for (int i = 0; i < _count; i++)
        {
            ref Particle particle = ref _particles[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Life)
                continue;
            particle.Velocity = (particle.Velocity * slowing) + fall;
            particle.Place += particle.Velocity * seconds;
            particle.Rotation += particle.RotationSpeed * seconds;
            // Closes the gaps in place and keeps the order; kept never exceeds i, so no unread
            // particle is overwritten.
            _particles[kept++] = particle;
        }

        _count = kept;
    }

    /// <summary>Where the world's down lies in the space in which the particles are kept.</summary>
    private Vector3 Down() => LocalSpace ? Vector3.Transform(-Vector3.UnitY, Quaternion.Conjugate(Transform.Rotation)) : -Vector3.UnitY;

    /// <summary>Emits what is due between two moments of the system's own time.</summary>
    private void EmitBetween(float from, float to)
    {
        if (to <= from)
            return;
        // The curve is read once, at the end of the interval.
        float rate = RateOverTime.Length == 0 ? Rate : At(RateOverTime, to / Math.Max(Length, 0.01f));
        if (rate > 0)
            _owed = Math.Min(_owed + (rate * (to - from)), MaxParticles);
        // At a rate of 10, a step of 0.16 s owes 1.6: one is born and 0.6 remains.
        Emit(MathF.Floor(_owed));
        _owed -= MathF.Floor(_owed);
        foreach (Vector2 burst in Bursts)
        {
            // The start is included and the end is not, so a burst on the border of two steps
            // fires once, in the later one.
            if (burst.X >= from && burst.X < to)
                Emit(burst.Y);
        }
    }

    /// <summary>Ends when the system is full, whatever count a script or a file asks for.</summary>
    private void Emit(float count)
    {
        // A fractional count rounds up: 2.5 emits 3.
        for (int i = 0; i < count && _count < Math.Min(MaxCount, MaxParticles); i++)
            EmitOne();
    }

    private void EmitOne()
    {
        if (_count == _particles.Length)
            Array.Resize(ref _particles, _count * 2);
        Vector3 way, place;
        switch (Source)
        {
            case ParticleSource.Cone:
                (float sin, float cos) = MathF.SinCos(Random(0, MathF.Tau));
                // The root spreads points evenly over the disc: a quarter of them fall within half
                // the radius, which holds a quarter of the area.
                Vector2 disc = new Vector2(cos, sin) * MathF.Sqrt(Random(0, 1));
                place = new Vector3(disc * SourceSize.X, 0);
                // The slant grows from none at the centre to SourceAngle at the rim. The limit of
                // 89 keeps the tangent finite.
                way = Vector3.Normalize(new Vector3(disc * MathF.Tan(Math.Clamp(SourceAngle, 0, 89) * MathF.PI / 180), 1));
                break;
            case ParticleSource.Sphere:
                way = RandomWay();
                // The cube root does for the volume what the square root does for a disc.
                place = way * (SourceSize.X * MathF.Cbrt(Random(0, 1)));
                break;
            case ParticleSource.Box:
                place = new Vector3(Random(-0.5f, 0.5f), Random(-0.5f, 0.5f), Random(-0.5f, 0.5f)) * SourceSize;
                way = Vector3.UnitZ;
                break;
            default:
                place = Vector3.Zero;
                way = RandomWay();
                break;
        }

        // Age starts at 0, and the least Life keeps the division of age by life finite.
        var born = new Particle
        {
            Place = place,
            Velocity = way * Random(Speed),
            Life = Math.Max(0.01f, Random(Life)),
            Size = Random(Size),
            Rotation = Random(StartRotation),
            RotationSpeed = Random(RotationSpeed),
            Color = new Vector4(StartColor.R, StartColor.G, StartColor.B, StartColor.A),
        };
        // Fixed in the world from here on: later moves of the system leave these particles where
        // they are.
        if (!LocalSpace)
        {
            Vector3 scale = OwnScale;
            born.Place = Vector3.Transform(place, Placement());
            born.Velocity = Vector3.Transform(born.Velocity * scale, Transform.Rotation);
            // A mirrored scale is negative, but a size must not be.
            born.Size *= Math.Abs(scale.X);
        }

        _particles[_count++] = born;
    }

    /// <summary>From the system's own space to the world, with the scale that counts.</summary>
    private Matrix4x4 Placement()
    {
        (Matrix4x4 turn, Vector3 scale) = (Matrix4x4.CreateFromQuaternion(Transform.Rotation), OwnScale);
        // Scales along the system's own axes, then turns, then moves.
        return Matrix4x4.Create(turn.X * scale.X, turn.Y * scale.Y, turn.Z * scale.Z, new Vector4(Transform.Position, 1));
    }

    private Vector4 Frame(float age)
    {
        int frames = FrameColumns * FrameRows;
        if (frames <= 1)
            return new Vector4(0, 0, 1, 1);
        // The clamp holds the last frame when the age reaches 1.
        int frame = Math.Clamp((int)(age * frames), 0, frames - 1);
        Vector2 size = new(1f / FrameColumns, 1f / FrameRows);
        // Offset and size in the texture, counted from the top left while v runs upwards. With 4
        // columns and 2 rows, age 0.6 is frame 4, giving (0, 0, 0.25, 0.5).
        return new Vector4(frame % FrameColumns * size.X, 1 - (((frame / FrameColumns) + 1) * size.Y), size.X, size.Y);
    }

    private static float At(float[] values, float share)
    {
        // Values are spaced evenly over 0 to 1 and must not be empty. Of three, a share of 0.75
        // gives place 1.5, halfway between the second and the third.
        float place = Math.Clamp(share, 0, 1) * (values.Length - 1);
        int first = (int)place;
        return first + 1 >= values.Length ? values[^1] : float.Lerp(values[first], values[first + 1], place - first);
    }

    private static Vector4 At(Color[] values, float share)
    {
        float place = Math.Clamp(share, 0, 1) * (values.Length - 1);
        int first = (int)place;
        Color color = first + 1 >= values.Length ? values[^1] : Color.Lerp(values[first], values[first + 1], place - first);
        return new Vector4(color.R, color.G, color.B, color.A);
    }

    private Vector3 RandomWay()
    {
        // An even height between the poles gives even directions over the sphere; width is the
        // radius of the circle at that height.
        float height = Random(-1, 1), around = Random(0, MathF.Tau), width = MathF.Sqrt(1 - (height * height));
        return new Vector3(MathF.Cos(around) * width, height, MathF.Sin(around) * width);
    }

    private float Random(Vector2 range) => Random(range.X, range.Y);

    /// <summary>Quick and its own, so that effects do not disturb the dice of the game.</summary>
    private float Random(float low, float high)
    {
        // The shifts below would turn 0 into 0 for ever, so it can serve as the mark for unseeded.
        if (_random == 0)
            _random = Runtime.Current.Random.NextOwnSeed();
        _random ^= _random << 13;
        _random ^= _random >> 17;
        _random ^= _random << 5;
        // The upper 24 bits fit a float exactly and give a share from 0 to just below 1.
        return low + ((high - low) * ((_random >> 8) * (1f / (1 << 24))));
    }

    /// <summary>
    /// Side 1 around the origin, so the axes in an Instance carry the full size; wound clockwise
    /// like other meshes.
    /// </summary>
    internal static Mesh MakeQuad() => new()
    {
        Name = "particle",
        Positions = [new(-0.5f, -0.5f, 0), new(-0.5f, 0.5f, 0), new(0.5f, 0.5f, 0), new(0.5f, -0.5f, 0)],
        TextureCoordinates = [new(0, 0), new(0, 1), new(1, 1), new(1, 0)],
        SubMeshes = [[0, 1, 2, 0, 2, 3]],
    };

    /// <summary>
    /// Place and Velocity are in the system's space with LocalSpace, otherwise in the world's.
    /// Rotation is in degrees.
    /// </summary>
    private struct Particle
    {
        public Vector3 Place;
        public Vector3 Velocity;
        public Vector4 Color;
        public float Age;
        public float Life;
        public float Size;
        public float Rotation;
        public float RotationSpeed;
    }
}
