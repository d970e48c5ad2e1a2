/*
 * Lays out text samples in fixed places: sizes and styles down the left, nine alignments on the
 * right, and long text with an outlined title below. Build does all the work once. Each sample
 * goes through Place or Fill, then Write, and mostly through Black for a dark colour on the light
 * ground.
 */
using System.Numerics;
using Engine;
using static Corelay.Gallery.UiKit;

namespace Corelay.Gallery.Scenes;

/// <summary>Sizes, styles, alignments, wrapping and cutting.</summary>
internal sealed class UiTexts : IGalleryScene
{
    private const string Story = "黄昏时分，小船靠岸。渔夫把网晾在竹竿上，孩子们提着灯笼跑过石桥。The ferry leaves at 19:30, “don’t be late”, said the keeper（他笑了）。";

    public void Build(Camera camera)
    {
        Transform root = NewCanvas(Color.FromRgb(0xF7F1E3));
        var topLeft = new Vector2(0, 1);
        // The top of the next row. Eight sizes add up to 168, so at 1.5 times their height they
        // end at -272, and three style rows of 36 take it to -380, above the boxes at -440.
        float y = -20;
        foreach (int size in new[] { 12, 14, 16, 18, 20, 24, 28, 36 })
        {
            Black(Write(Place<Text>(root, topLeft, new Rect(30, y, 640, size * 1.5f)), $"{size} 河边的村庄，灯火初上 Level 35 gypq 100%", size,
                TextAlignment.MiddleLeft));
            y -= size * 1.5f;
        }

        foreach ((TextStyle style, string name) in new[] { (TextStyle.Bold, "粗体 Bold"), (TextStyle.Italic, "斜体 Italic"),
            (TextStyle.Bold | TextStyle.Italic, "粗斜 Both") })
        {
            Black(Write(Place<Text>(root, topLeft, new Rect(30, y, 640, 36)), $"{name} 河边的村庄 The quick brown fox", 24,
                TextAlignment.MiddleLeft)).Style = style;
            y -= 36;
        }

        for (int i = 0; i < 9; i++)
        {
            Image box = Place<Image>(root, topLeft, new Rect(700 + (i % 3 * 205), -20 - (i / 3 * 100), 195, 90));
            box.Color = Color.FromRgb(0xE8DCC0);
            // Casts 0 to 8 to the alignments and prints the number, so a wrong box can be traced
            // to its enum value.
            Black(Write(Fill<Text>(box.Transform), $"对齐 {i}\nAlign", 20, (TextAlignment)i));
        }

        // The same story three times: overflow off, overflow on, and overflow on with wider lines.
        foreach ((float x, bool overflow, float spacing) in new[] { (30f, false, 1f), (350f, true, 1f), (670f, true, 1.5f) })
        {
            Image box = Place<Image>(root, topLeft, new Rect(x, -440, 300, 130));
            box.Color = Color.FromRgb(0xE8DCC0);
            Text text = Black(Write(Fill<Text>(box.Transform), Story, 24, TextAlignment.TopLeft));
            (text.Overflow, text.LineSpacing) = (overflow, spacing);
        }

        Text art = Write(Place<Text>(root, topLeft, new Rect(990, -480, 320, 120)), "大吉大利", 64);
        art.Color = Accent;
        Outline outline = art.SceneObject.AddComponent<Outline>();
        (outline.EffectColor, outline.EffectDistance) = (Color.FromRgb(0x5C1A1B), new Vector2(2, 2));
    }

    /// <summary>
    /// Has to wrap Write, not the reverse, because Write sets the colour to Ink. It returns the
    /// text so that more can be set on it.
    /// </summary>
    private static Text Black(Text text)
    {
        text.Color = Color.FromRgb(0x1D1D1D);
        return text;
    }
}
