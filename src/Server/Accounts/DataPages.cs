using System.Buffers.Binary;
using System.Text;

namespace Kesh.Server.Accounts;

/// <summary>
/// Reads the rows of a damaged data file directly from its pages. The database library gives up at the first damage on
/// the way to a row, but this class finds every row whose own pages are intact.
/// </summary>
internal sealed class DataPages
{
    /// <summary>Size of a page in bytes. The database has always used this size for our files.</summary>
    public const int Size = 4096;

    /// <summary>Length of the header for the whole file, in bytes. The header of the first page follows it.</summary>
    private const int FileHeader = 100;

    private const int LogHeader = 32;
    private const int FrameHeader = 24;

    private const byte TableLeaf = 13;
    private const byte IndexLeaf = 10;
    private const byte IndexInterior = 2;

    private byte[] _data;

    /// <param name="file">A file to which nothing is being written.</param>
    public DataPages(string file)
    {
        _data = File.Exists(file) ? Read(file) : [];
        if (File.Exists(file + "-wal"))
        {
            AddLog(Read(file + "-wal"));
        }
    }

    /// <summary>
    /// Number of <see cref="DataSteps"/> that have been applied to the file; null if the number can't be read.
    /// </summary>
    public int? Steps => _data.Length >= FileHeader && _data.AsSpan().StartsWith("SQLite format 3\0"u8)
        && BinaryPrimitives.ReadInt32BigEndian(_data.AsSpan(60)) is >= 0 and <= DataSteps.Most and var steps ? steps : null;

    public IEnumerable<DataRow> ReadRows()
    {
        for (var page = 0; page < _data.Length / Size; page++)
        {
            var start = page * Size;
            var header = page == 0 ? FileHeader : 0;
            var kind = _data[start + header];
            if (kind is not (TableLeaf or IndexLeaf or IndexInterior))
            {
                continue;
            }

            var cells = BinaryPrimitives.ReadUInt16BigEndian(_data.AsSpan(start + header + 3));
            var list = start + header + (kind == IndexInterior ? 12 : 8);
            for (var i = 0; i < cells && list + (i * 2) + 2 <= start + Size; i++)
            {
                if (ReadCell(kind, start, BinaryPrimitives.ReadUInt16BigEndian(_data.AsSpan(list + (i * 2)))) is { } row)
                {
                    yield return row;
                }
            }
        }
    }

    /// <summary>Reads a file. Pages that the disk can't read any more stay empty.</summary>
    private static byte[] Read(string path)
    {
        // The database may still have the file open for writing, which Windows refuses without this kind of sharing.
        using var file = File.OpenHandle(path, share: FileShare.ReadWrite);
        var data = new byte[RandomAccess.GetLength(file)];
        for (var at = 0; at < data.Length; at += Size)
        {
            try
            {
                _ = RandomAccess.Read(file, data.AsSpan(at, Math.Min(Size, data.Length - at)), at);
            }
            catch (IOException)
            {
                // The page can't be read, so it stays empty.
            }
        }

        return data;
    }

    private DataRow? ReadCell(byte kind, int page, int cell)
    {
        try
        {
            ReadOnlySpan<byte> rest = _data.AsSpan(page, Size)[(cell + (kind == IndexInterior ? 4 : 0))..];
            var length = ReadNumber(ref rest);
            var id = kind == TableLeaf ? ReadNumber(ref rest) : 0;
            return length > 0 && length <= _data.Length ? new DataRow(kind != TableLeaf, id, ReadValues(Collect(rest, (int)length, kind))) : null;
        }
        catch (Exception error) when (error is ArgumentException or IndexOutOfRangeException or OverflowException)
        {
            // The row is damaged. For example, an offset points outside its page or the file.
            return null;
        }
    }

    /// <summary>
    /// Returns the bytes of a row. A long row begins in its cell and continues on pages of its own, each of which names
    /// the next.
    /// </summary>
    private byte[] Collect(ReadOnlySpan<byte> cell, int length, byte kind)
    {
        var most = kind == TableLeaf ? Size - 35 : ((Size - 12) * 64 / 255) - 23;
        if (length <= most)
        {
            return cell[..length].ToArray();
        }

        const int least = ((Size - 12) * 32 / 255) - 23;
        var here = least + ((length - least) % (Size - 4));
        here = here <= most ? here : least;
        var row = new byte[length];
        cell[..here].CopyTo(row);
        var next = BinaryPrimitives.ReadInt32BigEndian(cell[here..]);
        for (var at = here; at < length;)
        {
            var page = _data.AsSpan(checked((next - 1) * Size), Size);
            var part = page.Slice(4, Math.Min(Size - 4, length - at));
            part.CopyTo(row.AsSpan(at));
            at += part.Length;
            next = BinaryPrimitives.ReadInt32BigEndian(page);
        }

        return next == 0 ? row : throw new ArgumentException("These pages belong to another row");
    }

    /// <summary>
    /// Reads the values of a row. They come after the row's header, which contains its own length and the types of the
    /// values.
    /// </summary>
    private static object?[] ReadValues(ReadOnlySpan<byte> row)
    {
        var kinds = row;
        var values = row[(int)ReadNumber(ref kinds)..];
        kinds = kinds[..^values.Length];
        var read = new List<object?>();
        while (kinds.Length > 0)
        {
            var kind = ReadNumber(ref kinds);
            var length = kind switch { <= 4 => (int)kind, 5 => 6, 6 or 7 => 8, < 12 => 0, _ => checked((int)((kind - 12) / 2)) };
            var value = values[..length];
            values = values[length..];
            read.Add(kind switch
            {
                0 => null,
                <= 6 => ReadWhole(value),
                7 => BinaryPrimitives.ReadDoubleBigEndian(value),
                8 or 9 => kind - 8,
                _ when kind % 2 == 0 => value.ToArray(),
                _ => Encoding.UTF8.GetString(value),
            });
        }

        return values.Length == 0 ? [.. read] : throw new ArgumentException("There is more in the row than its values");
    }

    private static long ReadWhole(ReadOnlySpan<byte> bytes)
    {
        var value = (long)(sbyte)bytes[0];
        foreach (var next in bytes[1..])
        {
            value = (value << 8) | next;
        }

        return value;
    }

    /// <summary>
    /// Reads a number of up to nine bytes. Each byte contains seven bits of the number, and its highest bit tells
    /// whether another byte follows. The ninth byte contains eight bits.
    /// </summary>
    private static long ReadNumber(ref ReadOnlySpan<byte> bytes)
    {
        var value = 0L;
        for (var i = 0; ; i++)
        {
            var next = bytes[i];
            if (i == 8 || next < 0x80)
            {
                bytes = bytes[(i + 1)..];
                return i == 8 ? (value << 8) | next : (value << 7) | next;
            }

            value = (value << 7) | (next & 0x7Fu);
        }
    }

    /// <summary>
    /// Adds the latest pages, which are still in the log beside the file after a crash. Pages after the last complete
    /// transaction are left out.
    /// </summary>
    private void AddLog(byte[] log)
    {
        if (log.Length < LogHeader || (BinaryPrimitives.ReadUInt32BigEndian(log) & ~1u) != 0x377F0682
            || BinaryPrimitives.ReadInt32BigEndian(log.AsSpan(8)) != Size)
        {
            return;
        }

        var isBigEndian = (log[3] & 1) != 0;
        var sum = Add((0, 0), log.AsSpan(0, 24));
        var transaction = new List<int>();
        for (var at = LogHeader; at + FrameHeader + Size <= log.Length; at += FrameHeader + Size)
        {
            var frame = log.AsSpan(at, FrameHeader);
            sum = Add(Add(sum, frame[..8]), log.AsSpan(at + FrameHeader, Size));
            if (!frame[8..16].SequenceEqual(log.AsSpan(16, 8))
                || sum != (BinaryPrimitives.ReadUInt32BigEndian(frame[16..]), BinaryPrimitives.ReadUInt32BigEndian(frame[20..])))
            {
                return;
            }

            transaction.Add(at);
            if (BinaryPrimitives.ReadInt32BigEndian(frame[4..]) is > 0 and var pages)
            {
                Array.Resize(ref _data, checked(pages * Size));
                foreach (var written in transaction)
                {
                    var page = BinaryPrimitives.ReadInt32BigEndian(log.AsSpan(written));
                    if (page > 0 && page <= pages)
                    {
                        log.AsSpan(written + FrameHeader, Size).CopyTo(_data.AsSpan((page - 1) * Size));
                    }
                }

                transaction.Clear();
            }
        }

        (uint, uint) Add((uint First, uint Second) sum, ReadOnlySpan<byte> bytes)
        {
            for (; bytes.Length > 0; bytes = bytes[8..])
            {
                sum.First += Read(bytes) + sum.Second;
                sum.Second += Read(bytes[4..]) + sum.First;
            }

            return sum;
        }

        uint Read(ReadOnlySpan<byte> bytes) =>
            isBigEndian ? BinaryPrimitives.ReadUInt32BigEndian(bytes) : BinaryPrimitives.ReadUInt32LittleEndian(bytes);
    }
}

/// <param name="IsFromIndex">
/// Whether the row comes from an index. Also true for tables without row ids, because they are stored like indexes.
/// </param>
/// <param name="Id">The row's id; 0 for an entry of an index, and if the table has no row ids.</param>
/// <param name="Values">
/// One value for each column that the table or index had when the row was written. In a table, the column that contains
/// the row's id is null. An entry of an index ends with one more value, the id of its row.
/// </param>
internal sealed record DataRow(bool IsFromIndex, long Id, object?[] Values);
