using System.Numerics;

namespace Engine;

/// <summary>
/// A software driver spends a sixth of the ground's time on choosing mipmaps, and most of the screen shows ground so near that it needs
/// none. That part is drawn by itself.
/// </summary>
internal static class NearFloor
{
    /// <summary>Bilinear filtering leaves out no texel up to here.</summary>
    private const float MaxTexelsPerPixel = 2;

    /// <summary>The rows of pixels, from the bottom, in which a call needs no mipmaps.</summary>
    public static int Rows(DrawList list, in DrawCall call, int height)
    {
        if (call.Material is not { Queue: >= Material.FloorQueue and <= DrawList.LastOpaqueQueue, Shader.Program: ShaderProgram.Scenery }
            || call is not { InstanceCount: 1, Skinned: false, Mesh: { } mesh } || call.Material.MainTexture is not { } texture
            || list.Camera.Orthographic || MathF.Abs(list.ScreenAxes.Right.Y) > 0.01f || list.ScreenAxes.Up.Y <= 0)
            return 0;
        ref readonly Instance place = ref list.Frame.Instances[call.FirstInstance];
        Bounds bounds = mesh.Bounds.Transformed(Matrix4x4.Transpose(Matrix4x4.Create(place.X, place.Y, place.Z, Vector4.UnitW)));
        float above = list.Eye.Y - bounds.Center.Y - (bounds.Size.Y / 2);
        if (place.Y.AsVector3() != Vector3.UnitY || above <= 0)
            return 0;

        // Where one looks down at the angle a, a pixel covers above / (focal length × sin² a) units of the ground.
        float focalLength = list.Camera.Projection.M22 * height / 2;
        float sine = MathF.Sqrt(above * mesh.TextureDensity * Math.Max(texture.Width, texture.Height) / (MaxTexelsPerPixel * focalLength));

        // From the middle of the view up to where mipmaps begin. It is no number when they are needed even straight down.
        float angle = MathF.Asin(-list.Forward.Y) - MathF.Asin(sine);
        if (!(angle > -MathF.PI / 2))
            return 0;
        float row = (height / 2f) + (focalLength * MathF.Tan(angle));

        // Drivers shade blocks of four rows.
        int rows = (int)Math.Clamp(row, 0, height) & ~3;
        float stretch = (float)height / Math.Max(rows, 1);
        var band = new Frustum(list.ViewProjection * (Matrix4x4.CreateScale(1, stretch, 1) with { M42 = stretch - 1 }));
        return band.Sees(bounds) ? rows : 0;
    }
}
