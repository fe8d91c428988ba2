using System.Runtime.InteropServices;

namespace Kesh.Desktop.Audio;

/// <summary>
/// The functions of the OpenAL library that are needed for streaming. The library comes with MonoGame.
/// </summary>
internal static partial class OpenAl
{
    public const int Stereo16 = 0x1103;
    public const int SourceState = 0x1010;
    public const int Playing = 0x1012;
    public const int BuffersProcessed = 0x1016;
    public const int DeviceName = 0x1013;
    public const int PlaybackDevice = 0x19D4;

    private const string Library = "openal";
    private const int DefaultDeviceChanged = 0x19D6;

    /// <summary>
    /// Lets the library report when the system's default device changes, if its version can. It calls the method on a
    /// thread of its own.
    /// </summary>
    /// <param name="report">Its second argument is the kind of device.</param>
    public static unsafe void Listen(delegate* unmanaged[Cdecl]<int, int, nint, int, nint, nint, void> report)
    {
        var call = (delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<int, int, nint, int, nint, nint, void>, nint, void>)GetFunction(
            0, "alcEventCallbackSOFT");
        var choose = (delegate* unmanaged[Cdecl]<int, int*, byte, byte>)GetFunction(0, "alcEventControlSOFT");
        if (call != null && choose != null)
        {
            var events = DefaultDeviceChanged;
            call(report, 0);
            choose(1, &events, 1);
        }
    }

    /// <summary>
    /// Opens a sound device by name; null stands for the system's default. Returns 0 if there is no such device.
    /// </summary>
    [LibraryImport(Library, EntryPoint = "alcOpenDevice", StringMarshalling = StringMarshalling.Utf8)]
    public static partial nint OpenDevice(string? name);

    [LibraryImport(Library, EntryPoint = "alcCloseDevice")]
    public static partial byte CloseDevice(nint device);

    [LibraryImport(Library, EntryPoint = "alcGetString")]
    public static partial nint GetText(nint device, int name);

    /// <summary>
    /// Finds a function that not every version of the library has. Returns 0 if there is no such function.
    /// </summary>
    [LibraryImport(Library, EntryPoint = "alcGetProcAddress", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nint GetFunction(nint device, string name);

    [LibraryImport(Library, EntryPoint = "alcCreateContext")]
    public static partial nint CreateContext(nint device, nint attributes);

    [LibraryImport(Library, EntryPoint = "alcMakeContextCurrent")]
    public static partial byte MakeContextCurrent(nint context);

    /// <summary>
    /// Makes a context the current one for the calling thread only. 0 returns to the one that all threads share.
    /// </summary>
    [LibraryImport(Library, EntryPoint = "alcSetThreadContext")]
    public static partial byte SetThreadContext(nint context);

    [LibraryImport(Library, EntryPoint = "alcDestroyContext")]
    public static partial void DestroyContext(nint context);

    [LibraryImport(Library, EntryPoint = "alGenSources")]
    public static partial void CreateSources(int count, out uint source);

    [LibraryImport(Library, EntryPoint = "alDeleteSources")]
    public static partial void DeleteSources(int count, in uint source);

    [LibraryImport(Library, EntryPoint = "alGenBuffers")]
    public static partial void CreateBuffers(int count, Span<uint> buffers);

    [LibraryImport(Library, EntryPoint = "alDeleteBuffers")]
    public static partial void DeleteBuffers(int count, ReadOnlySpan<uint> buffers);

    [LibraryImport(Library, EntryPoint = "alBufferData")]
    public static partial void FillBuffer(uint buffer, int format, ReadOnlySpan<short> samples, int bytes, int rate);

    [LibraryImport(Library, EntryPoint = "alSourceQueueBuffers")]
    public static partial void Queue(uint source, int count, in uint buffer);

    [LibraryImport(Library, EntryPoint = "alSourceUnqueueBuffers")]
    public static partial void Unqueue(uint source, int count, out uint buffer);

    [LibraryImport(Library, EntryPoint = "alGetSourcei")]
    public static partial void GetSourceValue(uint source, int name, out int value);

    [LibraryImport(Library, EntryPoint = "alSourcePlay")]
    public static partial void Play(uint source);

    [LibraryImport(Library, EntryPoint = "alSourceStop")]
    public static partial void Stop(uint source);
}
