using System.Collections;
using Engine;
using Sarvil;

namespace Corelay.Platform;

/// <summary>Voice messages.</summary>
public class WWWSpeechManager
{
    public AudioSource? AudioSource { get; set; }

    public void Update() { }

    public IEnumerator getStrAccessToken(string voiceId, byte[] voiceData)
    {
        yield break;
    }

    public IEnumerator getStrFromVoiceRecogniton(string para_API_access_token, string voiceId, byte[] voiceData)
    {
        yield break;
    }
}
