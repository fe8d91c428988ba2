using System.Runtime.InteropServices;
using Kesh.Engine.Input;

namespace Kesh.Desktop;

/// <summary>The clipboard that all programs share, through the library that also opens the window.</summary>
internal sealed partial class SystemClipboard : IClipboard
{
    private const string Library = "SDL2";

    // The same library has another file name on every system.
    private static readonly string[] Files = ["libSDL2-2.0.so.0", "SDL2.dll", "libSDL2-2.0.0.dylib"];

    static SystemClipboard() => NativeLibrary.SetDllImportResolver(
        typeof(SystemClipboard).Assembly,
        static (name, assembly, path) =>
        {
            foreach (var file in name == Library ? Files : [])
            {
                if (NativeLibrary.TryLoad(file, assembly, path, out var handle))
                {
                    return handle;
                }
            }

            return 0;
        });

    public string Text
    {
        get
        {
            var text = GetText();
            try
            {
                return Marshal.PtrToStringUTF8(text) ?? "";
            }
            finally
            {
                Free(text);
            }
        }

        set => SetText(value);
    }

    [LibraryImport(Library, EntryPoint = "SDL_GetClipboardText")]
    private static partial nint GetText();

    [LibraryImport(Library, EntryPoint = "SDL_SetClipboardText", StringMarshalling = StringMarshalling.Utf8)]
    private static partial int SetText(string text);

    [LibraryImport(Library, EntryPoint = "SDL_free")]
    private static partial void Free(nint memory);
}
