using Kesh.Engine.Input;
using Microsoft.Xna.Framework.Input;

namespace Kesh.Desktop;

/// <summary>
/// Finds the keys of letters by their place on the keyboard if the layout has no Latin letters. MonoGame reports such
/// keys as <see cref="Keys.None"/>, so shortcuts such as Ctrl+V wouldn't work.
/// </summary>
internal sealed class KeyPlaces
{
    private const uint Pressed = 0x300;
    private const uint Released = 0x301;

    // Numbers of the places at which an English keyboard has these letters.
    private const int PlaceOfA = 4;
    private const int PlaceOfZ = 29;

    /// <summary>Places of the keys whose events MonoGame hasn't reported yet, in their order.</summary>
    private readonly Queue<int> _places = new();

    public KeyPlaces() => Sdl.Watch(Note);

    /// <summary>Returns the key of an event. Must be called once for each event that MonoGame reports.</summary>
    public Key Take(Keys known)
    {
        _places.TryDequeue(out var place);
        return known == Keys.None && place is >= PlaceOfA and <= PlaceOfZ ? Key.A + (place - PlaceOfA) : (Key)known;
    }

    /// <summary>Called once per frame, after MonoGame has reported all events.</summary>
    public void Clear() => _places.Clear();

    /// <summary>Called by the native library on the window's thread, before MonoGame reports the event.</summary>
    private int Note(nint data, in SdlEvent happened)
    {
        if (happened.Type is Pressed or Released)
        {
            _places.Enqueue(happened.KeyPlace);
        }

        return 0;
    }
}
