using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Kesh.Engine.Audio;
using Kesh.Runtime;

namespace Kesh.Desktop.Audio;

/// <summary>
/// Opens and closes sound devices in the background, one after another. Either can take seconds, for example while a
/// wireless headset connects.
/// </summary>
internal sealed class SoundDevices : IAudioDevices
{
    /// <summary>Maximum time that the end of the game waits for a device to close.</summary>
    private static readonly TimeSpan Patience = TimeSpan.FromSeconds(1);

    /// <summary>Time in which a device fades out what it plays. Closing it at once would click.</summary>
    private static readonly TimeSpan FadeTime = TimeSpan.FromMilliseconds(50);

    /// <summary>Whether the default device has changed. The sound library sets this on a thread of its own.</summary>
    private static bool _hasChanged;

    /// <summary>Ends when all devices that were asked for are open or closed.</summary>
    private Task _work = Task.CompletedTask;

    private bool _hasNoLibrary;
    private bool _listens;

    public Task<IAudioOutput?> Open()
    {
        var before = _work;
        var opening = Task.Run(async () =>
        {
            await before;
            return TryOpen();
        });
        _work = opening;
        return opening;
    }

    public void Close(DeviceOutput output)
    {
        var before = _work;
        _work = Task.Run(async () =>
        {
            await before;
            output.Stop();
            await Task.Delay(FadeTime);
            output.Close();
        });
    }

    public bool TakeChange() => Interlocked.Exchange(ref _hasChanged, false);

    public void Dispose() => _work.Wait(Patience);

    private unsafe IAudioOutput? TryOpen()
    {
        if (_hasNoLibrary)
        {
            return null;
        }

        try
        {
            var device = OpenAl.OpenDevice(null);
            if (!_listens)
            {
                // Listen only now, because the library finds all devices at the first attempt to open one and may
                // report them as new.
                _listens = true;
                OpenAl.Listen(&OnEvent);
            }

            if (device == 0)
            {
                return null;
            }

            var context = OpenAl.CreateContext(device, 0);
            if (context == 0)
            {
                OpenAl.CloseDevice(device);
                return null;
            }

            Log.Info($"#sound# The sound device is {Marshal.PtrToStringUTF8(OpenAl.GetText(device, OpenAl.DeviceName))}");
            return new DeviceOutput(this, device, context);
        }
        catch (Exception error) when (error is DllNotFoundException or EntryPointNotFoundException or BadImageFormatException)
        {
            Log.Info($"#sound# There is no sound library: {error.Message}");
            _hasNoLibrary = true;
            return null;
        }
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void OnEvent(int kind, int deviceKind, nint device, int length, nint message, nint data)
    {
        if (deviceKind == OpenAl.PlaybackDevice)
        {
            Volatile.Write(ref _hasChanged, true);
        }
    }
}
