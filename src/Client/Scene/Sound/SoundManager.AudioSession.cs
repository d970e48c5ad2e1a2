using System.Numerics;
using Engine;
using Sarvil;

public partial class SoundManager
{
    /// <summary>One play of a sound. One that was handed out is never reused, so its holder can't stop somebody else's sound.</summary>
    [CustomLuaClass("AudioSession")]
    public class AudioSession
    {
        /// <summary>A source may need a moment before it reports that it plays.</summary>
        private const float StartingSeconds = 0.3f;

        public int Id;

        /// <summary>Null once the play has ended.</summary>
        public SceneObject? Obj;

        public AudioSource? Source;
        public Transform? Parent;
        public Vector3 offset;
        public SoundType Type;
        public string Name = "";

        /// <summary>The key under which the source is registered.</summary>
        public uint Handle;

        /// <summary>The duration that the caller gave, for scripts to read. No play ends by it.</summary>
        public float ExpireTime;

        /// <summary>Set it to stop the sound, within a tenth of a second.</summary>
        public bool Destroyed;

        public bool IsUnmanaged;
        public bool LoadError;
        public bool IsLoading;

        /// <summary>The game time at which a play that is still loading is dropped; 0 is never.</summary>
        public float LoadExpireTime;

        public bool bInitBy3DSound;
        public float nCheckStateTime;

        /// <summary>Playback has just been started.</summary>
        public bool bPlayState
        {
            get;
            set
            {
                field = value;
                if (value)
                    nCheckStateTime = Now + StartingSeconds;
            }
        }

        /// <summary>A caller may still hold it after its end.</summary>
        internal bool IsHandedOut { get; set; }

        private static float Now => (float)Runtime.Current.Clock.Time;

        /// <summary>Loading counts as playing.</summary>
        public bool IsPlaying() => !LoadError && (IsLoading || Source is { IsPlaying: true });

        /// <summary>Whether the manager keeps the play.</summary>
        public bool IsValid()
        {
            if (Destroyed)
                return false;
            if (IsUnmanaged)
                return true;
            if (bPlayState && Now < nCheckStateTime)
                return true;
            bPlayState = false;
            return IsPlaying();
        }

        public bool Is3DSound() => Parent != null || offset != Vector3.Zero;

        public void SetLoadExpireTime(float seconds) => LoadExpireTime = seconds == 0 ? 0 : Now + seconds;

        public bool IsLoadExpire() => IsLoading && LoadExpireTime != 0 && Now >= LoadExpireTime;

        internal void Start(AudioClip clip)
        {
            Source!.Clip = clip;
            Source.Play();
            (bPlayState, IsLoading) = (true, false);
        }

        internal void FollowParent()
        {
            if (Parent.IsAlive())
                Obj?.Transform.LocalPosition = Parent.Position + offset;
        }
    }
}
