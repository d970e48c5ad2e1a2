/*
 * Decodes each looped sound from its archive and joins its end to its beginning, as playback does.
 * The sharpest bend at the join may not exceed the sharpest one near it.
 */
using System.IO.Compression;
using Engine;

namespace Demo.Tests.Feel;

[Collection("Runtime")]
public sealed class SoundTests : TestRun
{
    [Theory]
    [InlineData("Sound/Scene/village", "village.ogg")]
    [InlineData("Sound/Scene/marsh", "marsh.ogg")]
    [InlineData("Sound/Scene/drums", "drums.ogg")]
    [InlineData("Sound/Scene/feast", "feast.ogg")]
    [InlineData("Sound/Rain", "Rain.ogg")]
    [InlineData("Sound/Gallop", "Gallop.wav")]
    [InlineData("Sound/Village", "River.ogg")]
    public void A_loop_leads_into_its_beginning_without_a_click(string archive, string file)
    {
        using var zip = new ZipArchive(new MemoryStream(TestContent.OfDemo(archive)!));
        using var bytes = new MemoryStream();
        zip.GetEntry(file)!.Open().CopyTo(bytes);
        AudioClip clip = AudioClip.FromBytes(bytes.ToArray(), file)!;
        float[] samples = new float[clip.FrameCount];
        clip.GetSamples(samples, 0);

        // A click is a bend in the wave that is sharper than those around it.
        const int Around = 2000;
        float[] seam = [.. samples[^Around..], .. samples[..Around]];
        float[] bends = [.. Enumerable.Range(1, seam.Length - 2).Select(i => Math.Abs(seam[i - 1] - (2 * seam[i]) + seam[i + 1]))];
        // In the seam, 1999 is the last sample and 2000 the first. bends[i] is centred on seam[i +
        // 1], so those two are bends 1998 and 1999.
        float atSeam = Math.Max(bends[Around - 2], bends[Around - 1]);
        // Leaves out bends 1997 to 2000, the two at the join and one neighbour on either side.
        float elsewhere = bends[..(Around - 3)].Concat(bends[(Around + 1)..]).Max();
        Assert.InRange(atSeam, 0, elsewhere);
    }
}
