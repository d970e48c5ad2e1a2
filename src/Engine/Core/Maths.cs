using System.Numerics;

namespace Engine;

/// <summary>What the number types lack. Angles are degrees; rotation = qY · qX · qZ.</summary>
public static class Maths
{
    extension(ref Quaternion q)
    {
        /// <summary>In [0, 360).</summary>
        public Vector3 eulerAngles
        {
            get => throw new NotImplementedException();
            set => throw new NotImplementedException();
        }
    }
}
