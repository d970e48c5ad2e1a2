/*
 * Checks UI mesh effects, a sprite animation and a list pool. The mesh tests build one quad per
 * character with Write, pass the mesh straight to ModifyMesh and read it back through Stream,
 * which yields six vertices per quad. xUnit makes a new instance for each test, so the label and
 * the run are never shared between tests.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Ui;

[Collection("Runtime")]
public sealed class MeshEffectTests : IDisposable
{
    private static readonly Color32 s_red = new(255, 0, 0, 255);
    private static readonly Color32 s_blue = new(0, 0, 255, 255);

    private readonly TestRun _run = new();
    private readonly SceneObject _label = new("Label");

    public void Dispose() => _run.Dispose();

    [Fact]
    public void Spacing_moves_each_character_by_its_place_in_its_line()
    {
        UiMeshBuilder mesh = Write("ab\ncd");
        TextSpacing spacing = _label.AddComponent<TextSpacing>();
        spacing.textSpacing = 10;
        spacing.ModifyMesh(mesh);
        // The line break has a quad of its own, the third of five, which is left out here. Place
        // times spacing gives 0 and 10, and the second line starts again at 0.
        Assert.Equal([0, 10, 0, 10], Stream(mesh).Chunk(6).Where((_, i) => i != 2).Select(character => character[0].Position.X));
    }

    [Theory]
    [InlineData(20)]
    [InlineData(0)]
    public void A_gradient_spans_the_letters_and_not_the_blanks_between_them(float height)
    {
        UiMeshBuilder mesh = Write("a b", height);
        UIGradient gradient = _label.AddComponent<UIGradient>();
        gradient.SetNewColor(s_red, s_blue);
        gradient.ModifyMesh(mesh);
        // The letters reach from 50 to 70 and the blank's quad lies at 0. If the blank counted,
        // vertex 0 at height 50 would get a mixture instead of pure blue. At height 0 there is no
        // range to spread over, so both take the first colour.
        Assert.Equal((height > 0 ? s_blue : s_red, s_red), (Stream(mesh)[0].Color, Stream(mesh)[1].Color));
    }

    [Fact]
    public void Word_art_lays_an_outline_at_the_corners_and_a_glow_at_the_sides_under_the_text()
    {
        UiMeshBuilder mesh = Write("a");
        WordArt art = _label.AddComponent<WordArt>();
        (art.EffectColor, art.guangyun, art.EffectDistance, art.halfSampleCountX) = (s_red, s_blue, new Vector2(2, 3), 0);
        art.ModifyMesh(mesh);

        UiVertex[] feet = [.. Stream(mesh).Chunk(6).Select(copy => copy[0])];
        // The unchanged black text comes last, after eight coloured copies, so that it is drawn on
        // top of them.
        Assert.Equal((9, new Vector3(0, 50, 0), (Color32)Color.Black), (feet.Length, feet[^1].Position, feet[^1].Color));
        Assert.All(
            feet[..^1],
            copy => Assert.Equal(Math.Abs(copy.Position.X) == 2 && Math.Abs(copy.Position.Y - 50) == 3 ? s_red : s_blue, copy.Color));
        art.halfSampleCountY = 50;
        Assert.Equal(10, art.halfSampleCountY);
    }

    [Theory]
    [InlineData(true, true, "1 2 0 1")]
    [InlineData(true, false, "1 2 2 2")]
    [InlineData(false, true, "2 1 0 2")]
    [InlineData(false, false, "0 0 0 0")]
    public void A_sprite_animation_steps_through_the_frames_of_its_prefix(bool forward, bool loop, string frames)
    {
        Image image = _label.AddComponent<Image>();
        UISpriteAnimation animation = _label.AddComponent<UISpriteAnimation>();
        var sheet = new Texture(4, 4);
        string[] names = ["run0", "sit", "run1", "run2"];
        // The prefix leaves out "sit", so there are three frames. Going backward from frame 0
        // without a loop ends at once, hence "0 0 0 0".
        animation.SetAtlas([.. names.Select(name => new Sprite(sheet, new Rect(0, 0, 4, 4), default) { Name = name })], "run");
        animation.Rewind();
        (animation.FPS, animation.forward, animation.loop) = (20, forward, loop);
        Assert.Equal(frames, string.Join(' ', Enumerable.Range(0, 4).Select(_ =>
        {
            _run.Frames(1);
            return image.Sprite!.Name[3..];
        })));
        Assert.Equal(loop, animation.isPlaying);
    }

    [Fact]
    public void A_list_that_is_released_twice_is_handed_out_once_and_empty()
    {
        List<int> list = UIListPool<int>.Get();
        list.Add(1);
        UIListPool<int>.Release(list);
        // If the second release pooled the list again, two later callers would share it. It is
        // logged as an error instead.
        UIListPool<int>.Release(list);
        Assert.Single(_run.Errors);
        Assert.Same(list, UIListPool<int>.Get());
        Assert.Empty(list);
        Assert.NotSame(list, UIListPool<int>.Get());
    }

    private static List<UiVertex> Stream(UiMeshBuilder mesh)
    {
        List<UiVertex> stream = [];
        mesh.GetTriangleStream(stream);
        return stream;
    }

    /// <summary>Like a text's mesh, but all letters stand at (0, 50).</summary>
    private UiMeshBuilder Write(string text, float height = 20)
    {
        _label.AddComponent<Text>().Value = text;
        var mesh = new UiMeshBuilder();
        // A blank still gets a quad, an empty one at the origin, so that quad numbers match
        // character numbers.
        foreach (char character in text)
            mesh.AddQuad(char.IsWhiteSpace(character) ? default : new Rect(0, 50, 10, height), default, Color.White);
        return mesh;
    }
}
