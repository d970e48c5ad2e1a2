namespace Corelay.ActorKinds;

// Delete this file together with the stand-ins of Monster and ValueModule.
internal static class KindsPending
{
    extension(Monster monster)
    {
        public bool IsSuperBody() => false;
        public bool IsInvicibility() => false;
    }

    extension(ValueModule values)
    {
        public float GetValue(int index) => float.NaN;
        public float GetSkillValue(uint skillId, uint index) => float.NaN;
    }
}
