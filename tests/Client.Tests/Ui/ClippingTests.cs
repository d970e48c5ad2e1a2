/*
 * Checks which part of the screen particle effects and the guide's focus are limited to, by
 * reading the values that reach their materials. Panel makes a centred box with the mask under
 * test, and Play loads a small effect from the content given to the world and puts it under that
 * box. MaterialOf then fetches the material the effect ended up with, and AssertArea compares its
 * area. Whether two effects have the same material object matters as much as the area, since a
 * shared copy is changed for all its users at once.
 */
using System.Numerics;
using Engine;

namespace Client.Tests.Ui;

/// <summary>Masks for effects and for guides, on a screen of 1334 by 750.</summary>
[Collection("Runtime")]
public sealed class ClippingTests : IDisposable
{
    /// <summary>
    /// Left, bottom, right and top, counted from the middle of the screen in units of half its
    /// size. A panel 667 wide reaches 333.5 to each side, and 333.5 / 667 is 0.5.
    /// </summary>
    private static readonly Vector4 s_middle = new(-0.5f, -0.5f, 0.5f, 0.5f);

    private readonly TestWorld _world = new(content =>
    {
        content.AddRows("configs/effect/effect.csv", "Id=9001;AssetBundleName=PropsUI/glint.prefab;AssetName=glint");
        content.AddArchive(
            "PropsUI/glint.prefab", ("light.material.json", """{"shader": "Engine/ParticleAdd"}"""),
            ("glint.json", """{"name": "glint", "components": [{"type": "ParticleSystem", "SharedMaterial": "light"}]}"""));
    });

    public void Dispose() => _world.Dispose();

    [Fact]
    public void Effects_under_one_mask_share_a_copy_that_ends_with_the_last()
    {
        Transform bag = Panel<RectMask>().Transform, shop = Panel<RectMask>().Transform;
        UIEffectInstance[] effects = [Play(bag), Play(bag), Play(shop), Play(bag, noClip: true), Play(bag.Parent!)];
        Material[] shown = [.. effects.Select(MaterialOf)];
        // Each number is the position of the first effect with the same material. Both effects in
        // the bag share one copy; the shop has its own, although it lies in the same place; the
        // two unclipped effects share the loaded material.
        Assert.Equal([0, 0, 2, 3, 3], shown.Select(material => Array.IndexOf(shown, material)));
        Assert.Equal(("Kaldrun/UIParticlesAdditive", "Engine/ParticleAdd"), (shown[0].Shader.Name, shown[3].Shader.Name));
        AssertArea(s_middle, shown[0]);

        // A shift of 333.5 is 0.5 of half the screen, so -0.5 to 0.5 becomes 0 to 1. Both panels
        // move but only the bag is reset, which is why the shop's copy keeps the old area.
        bag.AnchoredPosition = shop.AnchoredPosition = new Vector2(667 / 2f, 0);
        Export2Lua.ResetMask(bag.SceneObject);
        AssertArea(new Vector4(0, -0.5f, 1, 0.5f), shown[0]);
        AssertArea(s_middle, shown[2]);

        effects[0].Destroy();
        Assert.False(shown[0].IsDestroyed);
        effects[1].Destroy();
        Assert.True(shown[0].IsDestroyed);
        _world.Frames(2);
        // The end of the clipped copies must not take the loaded material with it, as later
        // unclipped effects use it again.
        Assert.Same(shown[3], MaterialOf(Play(bag.Parent!)));
    }

    [Fact]
    public void A_canvas_between_effect_and_mask_ends_the_search()
    {
        Canvas inner = Panel<Canvas>();
        inner.Transform.SetParent(Panel<RectMask>().Transform);
        Assert.Equal("Engine/ParticleAdd", MaterialOf(Play(inner.Transform)).Shader.Name);
    }

    [Fact]
    public void Clipping_and_size_follow_a_window_that_is_made_narrower()
    {
        Material clipped = MaterialOf(Play(Panel<RectMask>().Transform));
        UIParticleMask own = Panel<UIParticleMask>();
        UIEffectInstance unclipped = Play(own.Transform, noClip: true);
        own.SetMask();
        AssertArea(s_middle, MaterialOf(unclipped));

        // The panel stays 375 high on a screen now 1500 high, so it reaches 0.25 instead of 0.5 up
        // and down. No mask is reset by hand here.
        _world.Runtime.SetScreenSize(1334, 1500);
        Assert.All([clipped, MaterialOf(unclipped)], material => AssertArea(s_middle * new Vector4(1, 0.5f, 1, 0.5f), material));
        // Read after the resize but before the scaling component exists. The ratio of width to
        // height has halved, and so must the scale.
        Vector3 scale = unclipped.GetTransform()!.LocalScale;
        own.SceneObject.AddComponent<UIParticleScale>();
        _world.Frames(1);
        Assert.Equal(scale / 2, unclipped.GetTransform()!.LocalScale);
    }

    [Fact]
    public void The_focus_closes_on_one_point_for_a_second_and_opens_again()
    {
        ImageFocus focus = Panel<Image>().SceneObject.AddComponent<ImageFocus>();
        Material material = focus.target!.Material!;
        focus.FocusMask(new Vector2(767, 325), 100);
        _world.Advance(0.5f);
        // Comes while the first focus is still closing and must be ignored: the centre stays at
        // (767 - 667, 325 - 375), or (100, -50).
        focus.FocusMask(Vector2.Zero, 900);
        _world.Advance(0.4f);
        Assert.True(Vector4.Distance(new Vector4(100, -50, 0, 0), material.GetVector("_Center")) < 0.1f);
        Assert.InRange(material.GetFloat("_Silder"), 100, 105);
        _world.Advance(1.2f);
        Assert.InRange(material.GetFloat("_Silder"), 1995, 2000);
    }

    [Fact]
    public void The_diagnostic_finds_the_area_to_which_an_effect_is_clipped_alone()
    {
        RectMask mask = Panel<RectMask>();
        SceneObject effect = Play(mask.Transform).GetTransform()!.SceneObject;
        mask.Transform.AnchoredPosition = new Vector2(667 / 2f, 0);
        // Gives the moved area to this one effect. It is stored on the particle system, while the
        // shared material still holds the area from before the move.
        effect.GetComponent<UIParticle>()!.ResetMaskArea(mask);
        Vector4 area = effect.AddComponent<TestViewPoint>().v;
        Assert.True(Vector4.Distance(new Vector4(0, -0.5f, 1, 0.5f), area) < 0.002f, $"{area}");
        Assert.Equal(area, effect.GetComponent<ParticleSystem>()!.GetVector("_Mask"));

        Material shared = effect.GetComponent<ParticleSystem>()!.SharedMaterial!;
        AssertArea(s_middle, shared);
        UIParticle.ClearAll();
        Assert.True(shared.IsDestroyed);
    }

    /// <summary>Half as wide and high as the screen, in its middle.</summary>
    private static T Panel<T>() where T : Component, new()
    {
        var panel = new SceneObject("Panel");
        panel.Transform.SetParent(UiRoots.Instance.TopLayer!.Transform, keepWorldPlacement: false);
        panel.Transform.Center();
        panel.Transform.SizeDelta = new Vector2(667, 375);
        return panel.AddComponent<T>();
    }

    private static Material MaterialOf(UIEffectInstance effect) => effect.GetTransform()!.GetComponent<ParticleSystem>()!.SharedMaterial!;

    /// <summary>
    /// The tolerance of 0.002 is little more than one pixel across, as 0.002 * 667 is 1.3.
    /// </summary>
    private static void AssertArea(Vector4 expected, Material material) =>
        Assert.True(Vector4.Distance(expected, material.GetVector("_Mask")) < 0.002f, $"Clipped to {material.GetVector("_Mask")}");

    private UIEffectInstance Play(Transform parent, bool noClip = false)
    {
        UIEffectInstance effect = Managers.UIEffect.PlayEffect(9001, parent, default, loaded => loaded.SetUIParent(parent), noClip)!;
        // Lets the load finish and its callback set the parent; callers read the effect's
        // transform and material right after this.
        _world.Settle();
        return effect;
    }
}
