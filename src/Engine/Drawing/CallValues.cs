using System.Numerics;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>The values that a draw call sees: the renderer's before the material's, before global ones, before the engine's.</summary>
internal readonly ref struct CallValues(ref readonly DrawCall call, ShaderValues globals, ShaderValues standard)
{
    private readonly ref readonly DrawCall _call = ref call;

    /// <summary>A vector, or one out of a list.</summary>
    public Vector4 this[string name, int index = 0]
    {
        get
        {
            int property = ShaderProperty.Id(name);
            ref readonly ShaderValue found = ref Find(property, out _);
            return Unsafe.IsNullRef(in found) ? Shader.Default(property)
                : found.Reference is not Vector4[] list ? found.Vector
                : index < list.Length ? list[index] : default;
        }
    }

    public Texture? Texture(int property) => _call.FindTexture(property, globals);

    /// <summary>A null reference where nobody has set it.</summary>
    public ref readonly ShaderValue Find(int property, out ShaderValues source)
    {
        source = _call.Overrides ?? _call.Material.Values;
        ref readonly ShaderValue found = ref source.Find(property);
        if (Unsafe.IsNullRef(in found) && _call.Overrides is not null)
            found = ref (source = _call.Material.Values).Find(property);
        if (Unsafe.IsNullRef(in found))
            found = ref (source = globals).Find(property);
        if (Unsafe.IsNullRef(in found))
            found = ref (source = standard).Find(property);
        return ref found;
    }
}
