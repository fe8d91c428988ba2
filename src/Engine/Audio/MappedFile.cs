using System.Buffers;
using System.IO.MemoryMappedFiles;

namespace Kesh.Engine.Audio;

/// <summary>
/// Content of a file that the system loads part by part when it is read, and can drop again when memory is short.
/// </summary>
/// <remarks>The file stays open until the process ends, because the game never forgets a sound.</remarks>
internal sealed unsafe class MappedFile : MemoryManager<byte>
{
    private readonly MemoryMappedViewAccessor _view;
    private readonly byte* _start;
    private readonly int _length;

    private MappedFile(FileStream file)
    {
        using var mapped = MemoryMappedFile.CreateFromFile(file, null, 0, MemoryMappedFileAccess.Read, HandleInheritability.None, leaveOpen: true);
        _length = checked((int)file.Length);
        _view = mapped.CreateViewAccessor(0, _length, MemoryMappedFileAccess.Read);
        _view.SafeMemoryMappedViewHandle.AcquirePointer(ref _start);
        _start += _view.PointerOffset;
    }

    /// <summary>
    /// Opens a file. It is read once, so that the system has it in its cache and the first note of a sound isn't late.
    /// Call this on a background thread.
    /// </summary>
    public static ReadOnlyMemory<byte> Open(string path)
    {
        using var file = new FileStream(path, FileMode.Open, FileAccess.Read, FileShare.Read | FileShare.Delete, bufferSize: 0);
        if (file.Length == 0)
        {
            return default; // Empty files can't be mapped.
        }

        file.CopyTo(Stream.Null, 1 << 16);
        return new MappedFile(file).Memory;
    }

    public override Span<byte> GetSpan() => new(_start, _length);

    public override MemoryHandle Pin(int elementIndex = 0) => new(_start + elementIndex, pinnable: this);

    public override void Unpin()
    {
    }

    protected override void Dispose(bool disposing)
    {
        _view.SafeMemoryMappedViewHandle.ReleasePointer();
        _view.Dispose();
    }
}
