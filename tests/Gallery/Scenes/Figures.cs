/*
 * Places two rows of eight walking figures, one for each shader name, to compare the shaders side
 * by side. All share one mesh and one clothes texture, but each has its own material. Build stores
 * the bones of each figure in _walkers and the materials of the second row in _front; Step then
 * poses the bones and sets the dissolve and highlight values before each frame.
 */
using System.Numerics;
using Engine;

namespace Corelay.Gallery.Scenes;

/// <summary>The same villager through every character shader; the front row flashes and burns away.</summary>
internal sealed class Figures : IGalleryScene
{
    /// <summary>
    /// The order matters: Build gives entries 1 and 2 extra textures and makes entry 7 half
    /// transparent, all by index.
    /// </summary>
    private static readonly string[] s_names =
    [
        "Kaldrun/Character", "Kaldrun/CharacterPBR", "KPX/Charactors/Char-BRDF", "Kaldrun/CharacterLow",
        "Kaldrun/CharacterCombine", "Kaldrun/CharacterShow", "KPX/Charactors/Char-BRDF-Local", "Kaldrun/CharacterTransparent",
    ];

    private readonly List<Transform[]> _walkers = [];
    /// <summary>
    /// The materials of row 1, which is placed at z 2.2 and so farther from the camera at z -6.2
    /// than row 0.
    /// </summary>
    private readonly List<Material> _front = [];

    public void Build(Camera camera)
    {
        camera.FieldOfView = 35;
        camera.Transform.Position = new Vector3(0, 1.7f, -6.2f);
        camera.Transform.LookAt(new Vector3(0, 0.95f, 0));
        var sun = new SceneObject("Sun").AddComponent<Light>();
        (sun.Transform.Forward, sun.Color) = (new Vector3(0.7f, -0.5f, 0.6f), Color.FromRgb(0xFFD9A8));
        new SceneObject("Sky").AddComponent<Sky>();

        Mesh mesh = Figure.BuildMesh();
        // Needs one entry for each position of the mesh, all with every channel at 0.
        mesh.Colors = [.. Enumerable.Repeat(new Color32(0, 0, 0, 0), mesh.Positions.Length)];
        Texture clothes = Figure.Clothes(Painter.Red, Painter.NightBlue, Painter.Moss);
        Texture normals = Painter.Paint("normals", 128, (u, v) =>
            new Color(0.5f + (0.3f * MathF.Sin(u * 400)), 0.5f + (0.3f * MathF.Sin(v * 300)), 1));
        // With 8 pixels across, the first two columns (u of 0.0625 and 0.1875) get 0 in green and
        // the other six 0.35.
        Texture gloss = Painter.Paint("gloss", 8, (u, _) => new Color(0.9f, u > 0.2f ? 0.35f : 0, 0.6f, 0));
        for (int row = 0; row < 2; row++)
        {
            // Subtracting 3.5 from the index centres the row: x runs from -2.975 to 2.975.
            for (int i = 0; i < s_names.Length; i++)
            {
                var material = new Material(Shader.Find(s_names[i])!) { MainTexture = clothes };
                material.SetTexture("sam_diffuse", clothes);
                if (i is 1 or 2)
                {
                    // The two shaders take the same pair of textures under different property
                    // names.
                    material.SetTexture(i == 1 ? "_Normal" : "sam_normal", normals);
                    material.SetTexture(i == 1 ? "_SpecRefSmoothnessEmissive" : "sam_control", gloss);
                }

                if (i == 7)
                    material.Color = new Color(1, 1, 1, 0.5f);
                (_, Transform[] bones) = Figure.Place(mesh, material, new Vector3((i - 3.5f) * 0.85f, 0, row * 2.2f), 180 + (row * 150));
                _walkers.Add(bones);
                if (row == 1)
                    _front.Add(material);
            }
        }

        Texture noise = Painter.Paint("noise", 128, (u, v) =>
        {
            float n = (Painter.Noise(u * 9, v * 9, 9, 9) * 0.6f) + (Painter.Noise(u * 30, v * 30, 30, 30) * 0.4f);
            return new Color(n, n, n);
        });
        foreach (Material material in _front)
        {
            material.EnableKeyword("DISSOLVE_ON");
            material.SetTexture("_DissolveTex", noise);
        }
    }

    public void Step(float time)
    {
        for (int figure = 0; figure < _walkers.Count; figure++)
        {
            // The offset of 0.13 for each figure keeps neighbours out of step. Bone i here must be
            // the bone that Figure.Walk means by i.
            for (int i = 0; i < Figure.Bones.Length; i++)
                _walkers[figure][i].LocalEulerAngles = new Vector3(Figure.Walk(i, (time * 0.8f) + (figure * 0.13f)), 0, 0);
        }

        for (int i = 0; i < _front.Count; i++)
        {
            // Even figures dissolve by 0.15, 0.31, 0.47 and 0.63; odd ones are highlighted by 0.1,
            // 0.3, 0.5 and 0.7. Time plays no part, so the row shows fixed stages next to each
            // other.
            _front[i].SetFloat("_Dissolve", i % 2 == 0 ? 0.15f + (i * 0.08f) : 0);
            _front[i].SetFloat("_HighLight", i % 2 == 1 ? i * 0.1f : 0);
        }
    }
}
