/*
 * Shows notices through an icon in the Windows taskbar. The constructor starts a background thread
 * that creates a hidden window, hands over its handle through a task and then keeps fetching the
 * window's messages. Showing and clearing wait for that handle, fill in a native structure and
 * pass it to the shell, which adds, changes or removes the one icon. Clicks travel the other way:
 * the shell sends a message to the window, and the static callback on the listening thread calls
 * the action given to the constructor.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Kesh.Engine.Tree;
using SkiaSharp;

namespace Kesh.Desktop.Notices;

/// <summary>
/// The notifications of Windows. They belong to an icon in the taskbar, which is there as long as there are notices. A
/// click on it is like a click on a notice.
/// </summary>
internal sealed partial class TrayNotices : INoticeSystem
{
    /// <summary>
    /// Serves both as the name under which the window's class is registered and as the window's
    /// title.
    /// </summary>
    private const string Kind = "KeshNotices";

    /// <summary>Resource in which the compiler stores a program's icon.</summary>
    private const nint ProgramIcon = 32512;

    private const int IconWidth = 11;
    private const uint IconFormat = 0x30000;
    /// <summary>
    /// Number of the message that the shell sends to the window about the icon. Numbers from 0x8000
    /// are free for programs' own messages, so it can't be mistaken for one of the system's.
    /// </summary>
    private const uint Reported = 0x8000;
    /// <summary>
    /// This and the next number arrive as the last value of a reported message.
    /// </summary>
    private const nint IconClicked = 0x202;
    private const nint NoticeClicked = 0x405;
    private const uint Add = 0;
    private const uint Change = 1;
    private const uint Remove = 2;
    /// <summary>
    /// These flags tell the shell which fields of the structure to read. A field that is filled in
    /// without its flag is ignored.
    /// </summary>
    private const uint HasReports = 0x1;
    private const uint HasIcon = 0x2;
    private const uint HasName = 0x4;
    private const uint HasNotice = 0x10;
    private const uint OwnPicture = 0x24;

    /// <summary>
    /// Called on any thread when the player clicks. It is static because Windows calls a function and no object.
    /// </summary>
    private static Action? _clicked;

    /// <summary>
    /// Without this option, a waiting call could continue inside SetResult on the listening thread,
    /// and messages would wait until it finished.
    /// </summary>
    private readonly TaskCompletionSource<nint> _window = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <param name="clicked">Called on any thread when the player clicks on a notice.</param>
    public TrayNotices(Action clicked)
    {
        // Set before the thread starts, so that the first message already finds it. A later
        // instance replaces the action for all.
        _clicked = clicked;
        new Thread(Listen) { Name = "Notices", IsBackground = true }.Start();
    }

    /// <summary>
    /// Windows gives the width of a large icon, which also serves as the height.
    /// </summary>
    public int PictureSide { get; } = GetMetric(IconWidth);

    /// <summary>
    /// The first call may come before the thread has made its window, so it waits for the handle.
    /// </summary>
    public async Task Show(SystemNotice notice, SKBitmap? picture) => Show(await _window.Task.ConfigureAwait(false), notice, picture);

    public async Task Clear()
    {
        // The shell knows an icon by its window and number. The number stays 0 here and in Show,
        // so this means the same icon, and its notices go with it. If there is no icon, the call
        // fails, which does no harm.
        var icon = new IconData { Size = Unsafe.SizeOf<IconData>(), Window = await _window.Task.ConfigureAwait(false) };
        _ = ChangeIcon(Remove, icon);
    }

    private static void Show(nint window, SystemNotice notice, SKBitmap? picture)
    {
        // This is 0 if the program has no icon of its own. The taskbar then gets the system's
        // standard icon, which has the same number but belongs to no program. Icons loaded in this
        // way are shared and must not be destroyed.
        var own = LoadIcon(GetProgram(0), ProgramIcon);
        var drawn = picture == null ? 0 : CreateIcon(picture);
        var icon = new IconData
        {
            Size = Unsafe.SizeOf<IconData>(), Window = window, Flags = HasReports | HasIcon | HasName | HasNotice, Report = Reported,
            Icon = own == 0 ? LoadIcon(0, ProgramIcon) : own, NoticeFlags = OwnPicture, Picture = drawn == 0 ? own : drawn,
        };
        Write(DesktopWindow.Name, icon.Name);
        Write(notice.Title, icon.Title);

        // Windows shows no notice without a text.
        Write(notice.Text.Length > 0 ? notice.Text : notice.Title, icon.Text);
        // Changing works only while the icon is there. For the first notice, or after Clear, it
        // fails and the icon is added instead.
        var isShown = ChangeIcon(Change, icon) || ChangeIcon(Add, icon);
        // Only the icon made from the picture belongs to this method. It is freed before the
        // exception below, so a failure doesn't leak it.
        if (drawn != 0)
        {
            _ = DestroyIcon(drawn);
        }

        // SystemNotices catches this, logs it and reports that the notice wasn't shown.
        if (!isShown)
        {
            throw new IOException("There is no taskbar");
        }
    }

    /// <summary>Writes as much of the text as there is room for, and a zero after it.</summary>
    private static void Write(string text, Span<char> target)
    {
        var length = Math.Min(text.Length, target.Length - 1);
        // Avoids cutting a surrogate pair in half. A title has room for 63 characters and the
        // zero; if the 63rd of a longer title begins a pair, only 62 are copied. The zero itself
        // needs no writing, because the structure starts out filled with zeros.
        length -= length > 0 && length < text.Length && char.IsHighSurrogate(text[length - 1]) ? 1 : 0;
        text.AsSpan(0, length).CopyTo(target);
    }

    private static nint CreateIcon(SKBitmap picture)
    {
        // Windows accepts a PNG file as the data of an icon. The result is 0 if it can't make one,
        // and Show then uses the program's icon.
        using var file = picture.Encode(SKEncodedImageFormat.Png, 100);
        return CreateIcon(file.Data, (uint)file.Size, 1, IconFormat, picture.Width, picture.Height, 0);
    }

    private static unsafe bool ChangeIcon(uint change, in IconData icon)
    {
        fixed (IconData* data = &icon)
        {
            return ChangeIcon(change, data) != 0;
        }
    }

    /// <summary>
    /// Windows calls this through a plain function pointer, so it must be static, and no exception
    /// may leave it, not even one from the action.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvStdcall)])]
    private static nint OnMessage(nint window, uint message, nint first, nint second)
    {
        if (message != Reported)
        {
            // Creating the window already sends messages here. They need the usual answers, since
            // a 0 for some of them would make the creation fail.
            return AnswerAsUsual(window, message, first, second);
        }

        // The shell also reports other events, such as the mouse moving over the icon. They are
        // ignored.
        if (second is IconClicked or NoticeClicked)
        {
            _clicked?.Invoke();
        }

        return 0;
    }

    /// <summary>
    /// Creates a window that is never shown, because Windows reports clicks only to windows, and handles its messages
    /// until the game ends.
    /// </summary>
    private unsafe void Listen()
    {
        // Keeps the string in place while Windows reads it through the pointer. The class must be
        // registered before a window of that class can be created.
        fixed (char* name = Kind)
        {
            var kind = new WindowKind { Size = sizeof(WindowKind), Procedure = &OnMessage, Program = GetProgram(0), Name = name };
            _ = Register(&kind);
            _window.SetResult(CreateWindow(0, name, name, 0, 0, 0, 0, 0, 0, 0, kind.Program, 0));
        }

        // A window's messages can be fetched only by the thread that created it, so creation and
        // loop stay together. The result is 0 for a request to quit and -1 for an error; both end
        // the loop.
        while (GetMessage(out var message, 0, 0, 0) > 0)
        {
            _ = Dispatch(message);
        }
    }

    [LibraryImport("shell32", EntryPoint = "Shell_NotifyIconW")]
    private static unsafe partial int ChangeIcon(uint change, IconData* icon);

    [LibraryImport("kernel32", EntryPoint = "GetModuleHandleW")]
    private static partial nint GetProgram(nint name);

    [LibraryImport("user32", EntryPoint = "GetSystemMetrics")]
    private static partial int GetMetric(int index);

    [LibraryImport("user32", EntryPoint = "LoadIconW")]
    private static partial nint LoadIcon(nint program, nint name);

    [LibraryImport("user32", EntryPoint = "CreateIconFromResourceEx")]
    private static partial nint CreateIcon(nint file, uint length, int isIcon, uint format, int width, int height, uint flags);

    [LibraryImport("user32")]
    private static partial int DestroyIcon(nint icon);

    [LibraryImport("user32", EntryPoint = "RegisterClassExW")]
    private static unsafe partial ushort Register(WindowKind* kind);

    [LibraryImport("user32", EntryPoint = "CreateWindowExW")]
    private static unsafe partial nint CreateWindow(
        uint look, char* kind, char* title, uint style, int x, int y, int width, int height, nint parent, nint menu, nint program, nint data);

    [LibraryImport("user32", EntryPoint = "DefWindowProcW")]
    private static partial nint AnswerAsUsual(nint window, uint message, nint first, nint second);

    [LibraryImport("user32", EntryPoint = "GetMessageW")]
    private static partial int GetMessage(out Message message, nint window, uint first, uint last);

    [LibraryImport("user32", EntryPoint = "DispatchMessageW")]
    private static partial nint Dispatch(in Message message);

    /// <summary>
    /// The lengths of these three arrays are fixed by the shell's structure. Another length would
    /// shift the fields that follow.
    /// </summary>
    [InlineArray(128)]
    private struct NameText
    {
        private char _first;
    }

    [InlineArray(256)]
    private struct NoticeText
    {
        private char _first;
    }

    [InlineArray(64)]
    private struct TitleText
    {
        private char _first;
    }

    /// <summary>
    /// Mirrors NOTIFYICONDATAW, so the order and types of the fields must stay, even of those that
    /// are never set. Size tells Windows which form of the structure it gets.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    private struct IconData
    {
        public int Size;
        public nint Window;
        public uint Number;
        public uint Flags;
        public uint Report;
        public nint Icon;
        public NameText Name;
        public uint State;
        public uint StateMask;
        public NoticeText Text;
        public uint Version;
        public TitleText Title;
        public uint NoticeFlags;
        public Guid Id;
        public nint Picture;
    }

    /// <summary>
    /// Mirrors WNDCLASSEXW under the same rule. Fields that Listen doesn't set stay zero.
    /// </summary>
    [StructLayout(LayoutKind.Sequential)]
    private unsafe struct WindowKind
    {
        public int Size;
        public uint Style;
        public delegate* unmanaged[Stdcall]<nint, uint, nint, nint, nint> Procedure;
        public int ExtraOfKind;
        public int ExtraOfWindow;
        public nint Program;
        public nint Icon;
        public nint Cursor;
        public nint Background;
        public char* Menu;
        public char* Name;
        public nint SmallIcon;
    }

    /// <summary>
    /// Windows fills this in as its MSG structure, so the order of the parameters is the layout in
    /// memory.
    /// </summary>
    private readonly record struct Message(nint Window, uint Kind, nint First, nint Second, uint Time, int X, int Y, uint Private);
}
