/*
 * Checks the draw lists that canvases produce: how many calls they need, in what order things are
 * drawn, how masks and layers act, and what is rebuilt or kept. A typical test builds a small tree
 * below the root, runs a frame and reads the batches, vertices or indices of
 * Runtime.Drawing.UiLists. Textures shortens this to the textures of the first list, while Hits
 * asks the event system what lies under a point, so that drawing and touching can be compared.
 * Counting is a graphic that reports when its mesh is built.
 */
using System.Numerics;

namespace Engine.Tests.Ui;

public class DrawListTests : UiTest
{
    /// <summary>
    /// Same size but two objects, so batches can only be told apart by which texture they use.
    /// </summary>
    private readonly Texture _texture = new(64, 64), _other = new(64, 64);

    [Fact]
    public void Sixty_plates_cost_one_call_for_images_and_one_for_texts()
    {
        // Images and texts lie on separate nested canvases, so that all images come before all
        // texts, although neighbouring plates overlap: they are 60 wide and only 40 apart.
        Transform images = Layer("Images"), texts = Layer("Texts");
        for (int i = 0; i < 60; i++)
        {
            (float x, float y) = ((i % 10 * 40) - 200, (i / 10 * 12) - 100);
            Add<Image>(images, x, y, 60, 8).Sprite = new Sprite(_texture, new Rect(0, 0, 32, 8), Vector2.Zero);
            Add<Image>(images, x, y, 40, 8).Sprite = new Sprite(_texture, new Rect(0, 8, 32, 8), Vector2.Zero);
            Add<Text>(texts, x, y + 10, 100, 30).Value = $"村民{i}";
        }

        Runtime.Frame();

        // Both nested canvases must end up in the one list of their parent, with one batch each.
        Assert.Equal([_texture, Font.Default.Texture], Assert.Single(Runtime.Drawing.UiLists).Batches.Select(b => b.Texture));
    }

    /// <summary>A row of buttons needs two calls, but what lies on top of something must stay on top.</summary>
    [Fact]
    public void Calls_merge_unless_something_lies_between()
    {
        // The faces are 40 wide and 50 apart, so they don't touch. In tree order face and icon
        // alternate, but each later face can be drawn with the first one without covering anything
        // wrongly.
        Image[] faces = [.. Enumerable.Range(0, 5).Select(i => Add<Image>(Root, i * 50, 0, 40, 40))];
        foreach (Image face in faces)
        {
            face.Sprite = new Sprite(_texture, new Rect(0, 0, 64, 64), Vector2.Zero);
            Add<RawImage>(face.Transform, 0, 0, 20, 20).Texture = _other;
        }

        Runtime.Frame();
        Assert.Equal([_texture, _other], Textures());

        // This image lies on the first face and its icon. Joined with the faces it would vanish
        // behind the icon, so it costs a third call.
        Add<Image>(Root, 0, 0, 10, 10).Sprite = faces[0].Sprite;
        Runtime.Frame();
        Assert.Equal([_texture, _other, _texture], Textures());
    }

    [Fact]
    public void An_image_that_repeats_its_texture_does_not_make_its_neighbours_repeat_it()
    {
        RawImage[] images = [.. Enumerable.Range(0, 3).Select(i => Add<RawImage>(Root, i * 50, 0, 40, 40))];
        foreach (RawImage image in images)
            image.Texture = _texture;
        // A rectangle of four by four shows the texture several times over, which needs a batch
        // with Tiles set.
        images[1].TextureRect = new Rect(0, 0, 4, 4);

        Runtime.Frame();

        // A quad has six indices. The outer two images share one batch of 12, and only the middle
        // one is drawn as repeating.
        Assert.Equal([(false, 12), (true, 6)], Runtime.Drawing.UiLists[0].Batches.Select(b => (b.Tiles, b.IndexCount)));
    }

    /// <summary>Depth first, siblings in order, a nested canvas in place; one with its own sort order goes by that.</summary>
    [Fact]
    public void The_tree_gives_the_order()
    {
        Image back = Add<Image>(Root, 0, 0, 100, 100, "back");
        Canvas popup = Add<Canvas>(Root, 0, 0, 0, 0, "popup");
        Add<Image>(popup.Transform, 0, 0, 100, 100, "on popup");
        Canvas nested = Add<Canvas>(Root, 0, 0, 0, 0, "nested");
        Add<Image>(nested.Transform, 0, 0, 100, 100, "on nested");
        Add<Image>(Root, 0, 0, 100, 100, "front");
        Add<Image>(back.Transform, 0, 0, 100, 100, "child");
        (popup.OwnSortOrder, popup.SortOrder, popup.TakesHits, nested.TakesHits) = (true, 5, true, true);
        // Topmost first, as a hit test reports it: popup is lifted above the rest by its order of
        // 5, while nested stays between back's child and front.
        string[] wanted = ["on popup", "front", "on nested", "child", "back"];

        Assert.Equal(wanted, Hits(0, 0));
        int number = 0;
        // The red value carries the number of the image, so a vertex in the draw list can be
        // traced back to its name.
        foreach (Image image in Root.SceneObject.GetComponentsInChildren<Image>())
            image.Color = new Color32((byte)number++, 0, 0, 255);
        string[] names = [.. Root.SceneObject.GetComponentsInChildren<Image>().Select(i => i.Name)];
        Runtime.Frame();
        Assert.Equal([0, 5], Runtime.Drawing.UiLists.Select(l => l.SortOrder));
        // Going through the indices gives the true drawing order. Distinct keeps the first
        // appearance of each name, and the result must be the hit order backwards.
        IEnumerable<string> drawn =
            Runtime.Drawing.UiLists.SelectMany(l => l.Indices[..l.IndexCount].Select(i => names[l.Vertices[i].Color.R])).Distinct();
        Assert.Equal(wanted.Reverse(), drawn);

        // With an order of its own below 0, nested drops behind everything, even though its place
        // in the tree is unchanged.
        nested.OwnSortOrder = true;
        nested.SortOrder = -1;
        Assert.Equal(["on popup", "front", "child", "back", "on nested"], Hits(0, 0));
    }

    /// <summary>Glyphs and list items are new objects on layer 0; only the layer of the canvas itself counts.</summary>
    [Fact]
    public void The_layer_of_the_canvas_decides_for_its_camera()
    {
        Canvas.SceneObject.Layer = 5;
        Canvas record = Add<Canvas>(Root, 0, 0, 0, 0);
        (record.SceneObject.Layer, record.TakesHits) = (17, true);
        Add<Image>(Root, 0, 0, 50, 50, "hud");
        Add<Image>(record.Transform, 0, 0, 50, 50, "stop recording");

        // The images themselves stay on layer 0, yet the mask for layer 0 shows none of them,
        // because only the canvases' layers 5 and 17 are compared. Each image shown adds four
        // vertices.
        foreach ((uint mask, string[] shown) in new[] { (1u << 5, new[] { "hud" }), (1u << 17, ["stop recording"]), (1u, []) })
        {
            Camera.LayerMask = mask;
            Runtime.Frame();
            Assert.Equal(shown, Hits(0, 0));
            Assert.Equal(shown.Length * 4, Runtime.Drawing.UiLists.Sum(l => l.VertexCount));
        }
    }

    [Fact]
    public void Masks_clip_to_what_they_share_and_groups_fade_their_tree()
    {
        Transform outer = Add<RectMask>(Root, 0, 0, 100, 100).Transform;
        Transform inner = Add<RectMask>(outer, 50, 50, 100, 100).Transform;
        Image image = Add<Image>(inner, 0, 0, 200, 200, "clipped");
        CanvasGroup group = outer.SceneObject.AddComponent<CanvasGroup>();
        group.Alpha = 0.5f;

        Runtime.Frame();

        UiDrawList list = Assert.Single(Runtime.Drawing.UiLists);
        // The outer mask covers -50 to 50 and the inner 0 to 100 on both axes, so they share 0 to
        // 50. On screen that starts at the centre, (667, 375).
        Assert.Equal(new Rect(667, 375, 50, 50), Assert.Single(list.Batches).Clip);
        // Half of 255 is 127.5, so rounding either way is accepted.
        Assert.Equal(127, list.Vertices[0].Color.A, 1f);
        Assert.Equal(["clipped"], Hits(20, 20));
        // This point is inside the outer mask but outside the inner one, so the image can't be hit
        // there.
        Assert.Empty(Hits(-20, 20));

        // What lies wholly inside needs no clip and joins the calls of its surroundings.
        image.Transform.SizeDelta = new Vector2(10);
        // The inner mask has its centre at (50, 50), so the image now covers 15 to 25 on both
        // axes, within the shared 0 to 50.
        image.Transform.AnchoredPosition = new Vector2(-30);
        Runtime.Frame();
        Assert.Null(Assert.Single(list.Batches).Clip);

        group.TakesHits = false;
        Assert.Empty(Hits(20, 20));
    }

    /// <summary>On a small window a line of one unit is thinner than a pixel. It must neither vanish nor flicker while it moves.</summary>
    [Fact]
    public void A_thin_line_is_one_pixel_wherever_it_lies()
    {
        (Runtime.ScreenWidth, Runtime.ScreenHeight) = (800, 450);
        Image line = Add<Image>(Root, 0, 0, 200, 1);
        for (int i = 0; i < 10; i++)
        {
            // Steps of 0.37 units put the line at changing places between the pixels.
            line.Transform.AnchoredPosition = new Vector2(0, i * 0.37f);
            Runtime.Frame();
            UiDrawList list = Runtime.Drawing.UiLists[0];
            float low = Camera.WorldToScreen(list.Vertices[0].Position).Y, high = Camera.WorldToScreen(list.Vertices[1].Position).Y;
            // The first two vertices are the lower and upper end of one side. They must be one
            // pixel apart, with the lower one on a whole pixel.
            Assert.Equal(1, high - low, 0.01f);
            Assert.Equal(MathF.Round(low), low, 0.01f);
        }
    }

    [Fact]
    public void A_full_screen_at_rest_is_cheap()
    {
        for (int i = 0; i < 300; i++)
            Add<Image>(Root, (i % 20 * 60) - 600, (i / 20 * 45) - 330, 50, 40).Sprite =
                new Sprite(_texture, new Rect(0, 0, 64, 64), Vector2.Zero);
        var texts = new List<Text>();
        for (int i = 0; i < 200; i++)
        {
            texts.Add(Add<Text>(Root, (i % 20 * 60) - 600, (i / 20 * 45) - 330, 60, 30));
            texts[i].Value = $"等级 {i}";
        }

        int built = 0;
        // Counts how often a mesh is built among 300 images and 200 texts that don't change.
        Add<Counting>(Root, 0, 0, 10, 10).Built = () => built++;
        // These frames also let buffers grow to their final size, so the measurement below sees
        // only the state at rest.
        for (int i = 0; i < 200; i++)
            Runtime.Frame();
        Assert.Equal(1, built);

        long before = GC.GetAllocatedBytesForCurrentThread();
        long meshesBuilt = Runtime.Canvases.MeshesBuilt, written = Runtime.Drawing.UiLists[0].Version;
        for (int i = 0; i < 20; i++)
            Runtime.Canvases.BuildDrawLists();

        // Building the lists again with nothing changed may not allocate a byte, build a mesh or
        // write new vertices, which the unchanged version number shows.
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Assert.Equal((meshesBuilt, written), (Runtime.Canvases.MeshesBuilt, Runtime.Drawing.UiLists[0].Version));
        Assert.InRange(Runtime.Drawing.UiLists.Sum(l => l.Batches.Count), 1, 40);

        // Moving builds nothing anew.
        Root.SceneObject.GetComponentInChildren<Counting>()!.Transform.AnchoredPosition = new Vector2(5);
        Runtime.Frame();
        Assert.Equal(1, built);
    }

    [Fact]
    public void A_plate_off_the_screen_is_not_even_built()
    {
        int built = 0;
        // The child sits at 1000 - 100 = 900, beyond the right edge of the screen at 667.
        Transform plate = Add<OffScreenCulling>(Root, 1000, 0, 0, 0).Transform;
        Add<Counting>(plate, -100, 0, 10, 10).Built = () => built++;
        Frames(1);
        Assert.Equal(0, built);

        // Now the child is at 600 and visible, although the plate's own position, 700, is still
        // outside. Culling has to go by what the plate contains, and the six indices are the
        // child's quad.
        plate.AnchoredPosition = new Vector2(700, 0);
        Frames(1);
        Assert.Equal(6, Runtime.Drawing.UiLists[0].IndexCount);
    }

    [Fact]
    public void Vertices_kept_from_earlier_frames_are_those_that_a_new_list_would_hold()
    {
        // A fixed seed repeats the same changes in each run, so a failure can be reproduced.
        var random = new Random(5);
        Text[] texts = [.. Enumerable.Range(0, 6).Select(i => Add<Text>(Root, i * 50, 0, 200, 40))];
        CanvasGroup[] groups = [.. texts.Select(text => text.SceneObject.AddComponent<CanvasGroup>())];
        for (int round = 0; round < 200; round++)
        {
            int i = random.Next(texts.Length);
            // The rounds take turns in changing text, position, fading and visibility. Empty texts
            // and an alpha of 0 are among the values, so things also vanish and return.
            switch (round % 4)
            {
                case 0: texts[i].Value = new string((char)('a' + i), random.Next(4)); break;
                case 1: texts[i].Transform.AnchoredPosition = new Vector2(random.Next(300)); break;
                case 2: groups[i].Alpha = random.Next(3) / 2f; break;
                default: texts[i].Enabled = random.Next(3) > 0; break;
            }

            (UiVertex[] Vertices, int[] Indices) kept = Drawn();
            // Marking all meshes dirty forces a full rebuild, and its result must equal what was
            // patched together from kept vertices.
            foreach (Text text in texts)
                text.SetMeshDirty();
            Assert.Equal(kept.Vertices, Drawn().Vertices);
            Assert.Equal(kept.Indices, Drawn().Indices);
        }

        (UiVertex[] Vertices, int[] Indices) Drawn()
        {
            Frames(1);
            UiDrawList list = Runtime.Drawing.UiLists[0];
            // The ranges make new arrays, so the arrays kept for comparison don't change when the
            // next frame writes into the list.
            return (list.Vertices[..list.VertexCount], list.Indices[..list.IndexCount]);
        }
    }

    /// <summary>
    /// Calls Built on each mesh build and adds one quad, which shows up as six indices.
    /// </summary>
    private sealed class Counting : Graphic
    {
        public Action Built { get; set; } = () => { };

        protected internal override void BuildMesh(UiMeshBuilder mesh)
        {
            Built();
            mesh.AddQuad(Transform.Rect, default, Color);
        }
    }

    /// <summary>
    /// A nested canvas stretched over the whole root, so positions inside it match those of the
    /// root.
    /// </summary>
    private Transform Layer(string name)
    {
        Transform layer = Add<Canvas>(Root, 0, 0, 0, 0, name).Transform;
        (layer.AnchorMin, layer.AnchorMax) = (Vector2.Zero, Vector2.One);
        return layer;
    }

    private IEnumerable<Texture?> Textures() => Runtime.Drawing.UiLists[0].Batches.Select(b => b.Texture);

    /// <summary>
    /// Names of the objects under a point given in canvas units from the centre, topmost first.
    /// </summary>
    private IEnumerable<string> Hits(float x, float y)
    {
        var hits = new List<UiHit>();
        Runtime.Events.HitTest(Screen(x, y), hits);
        return hits.Select(h => h.Object.Name);
    }
}
