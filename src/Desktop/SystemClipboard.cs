/*
 * Reads and writes the system clipboard's text through SDL.
 */
using System.Runtime.InteropServices;
using Kesh.Engine.Input;

namespace Kesh.Desktop;

internal sealed class SystemClipboard : IClipboard
{
    public string Text
    {
        get
        {
            var text = Sdl.GetClipboardText();
            try
            {
                return Marshal.PtrToStringUTF8(text) ?? "";
            }
            finally
            {
                // The caller owns SDL's copy of the text, so each read must free it, after the
                // conversion to a string.
                Sdl.Free(text);
            }
        }

        set => Sdl.SetClipboardText(value);
    }
}
