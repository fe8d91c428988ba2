using Kesh.Engine.Tree;
using SkiaSharp;

namespace Kesh.Desktop.Notices;

/// <summary>
/// The notifications of one kind of system. Only one call runs at a time, each on any thread. A call may throw anything
/// if the system refuses it or doesn't answer.
/// </summary>
internal interface INoticeSystem
{
    /// <summary>Width and height of the pictures, in pixels.</summary>
    int PictureSide { get; }

    /// <summary>Shows a notice beside the earlier ones. The task ends when the system has taken it.</summary>
    Task Show(SystemNotice notice, SKBitmap? picture);

    /// <summary>Removes all notices.</summary>
    Task Clear();
}
