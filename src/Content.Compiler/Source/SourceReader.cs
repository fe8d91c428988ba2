/*
 * Parses a file into SourceNodes that know their line and column. The constructor notes where each
 * line starts, then ReadRoot walks through the bytes with a single Utf8JsonReader, and ReadValue
 * and ReadObject call each other for nested values. Place turns the reader's byte offsets into
 * positions. Broken syntax gives up the whole file, whereas a bad key costs only its own entry.
 */
using System.Text;
using System.Text.Json;

namespace Kesh.Content.Compiler.Source;

/// <summary>Reads JSON with comments and trailing commas, and remembers the position of every value.</summary>
public sealed class SourceReader
{
    /// <summary>
    /// Kept as UTF-8 because the reader gives offsets in bytes. Columns therefore count bytes too,
    /// not letters.
    /// </summary>
    private readonly byte[] _bytes;
    private readonly string _file;
    private readonly Problems _problems;
    /// <summary>
    /// Byte offset at which each line begins. It must stay ascending for the binary search in
    /// Place.
    /// </summary>
    private readonly List<int> _lineStarts = [0];

    private SourceReader(string file, byte[] bytes, Problems problems)
    {
        (_file, _bytes, _problems) = (file, bytes, problems);
        for (var i = 0; i < bytes.Length; i++)
        {
            if (bytes[i] == '\n')
            {
                _lineStarts.Add(i + 1);
            }
        }
    }

    /// <summary>
    /// Returns the root of the file. If the text isn't valid JSON, it reports a problem and returns null.
    /// </summary>
    public static SourceNode? Read(string file, string text, Problems problems) =>
        new SourceReader(file, Encoding.UTF8.GetBytes(text), problems).ReadRoot();

    private SourceNode? ReadRoot()
    {
        var reader = new Utf8JsonReader(_bytes, new JsonReaderOptions
        {
            CommentHandling = JsonCommentHandling.Skip,
            AllowTrailingCommas = true,
        });
        try
        {
            reader.Read();
            var root = ReadValue(ref reader);
            // Reads past the root, so that anything but comments after it throws and is reported.
            reader.Read();
            return root;
        }
        catch (JsonException error)
        {
            // The exception counts lines and bytes from 0, problems count from 1.
            var line = (int)(error.LineNumber ?? 0) + 1;
            var column = (int)(error.BytePositionInLine ?? 0) + 1;
            // The exception's message repeats the position after " LineNumber", so that part is
            // cut off.
            _problems.Add(new Problem(_file, line, column, $"This is no valid JSON: {error.Message.Split(" LineNumber")[0]}")
            {
                IsUnreadable = true,
            });
            return null;
        }
    }

    /// <summary>
    /// Expects the reader on the first token of a value and leaves it on the last one, so that the
    /// caller's next Read moves on. The reader is a struct: without "ref", a nested call would
    /// advance only a copy.
    /// </summary>
    private SourceNode ReadValue(ref Utf8JsonReader reader)
    {
        var (line, column) = Place(reader.TokenStartIndex);
        switch (reader.TokenType)
        {
            case JsonTokenType.StartObject:
                return ReadObject(ref reader, new SourceNode(SourceKind.Object, _file, line, column));
            case JsonTokenType.StartArray:
                var list = new SourceNode(SourceKind.List, _file, line, column);
                while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
                {
                    list.Items.Add(ReadValue(ref reader));
                }

                return list;
            case JsonTokenType.String:
                return new SourceNode(SourceKind.Text, _file, line, column) { Text = reader.GetString()! };
            case JsonTokenType.Number:
                return new SourceNode(SourceKind.Number, _file, line, column) { Number = reader.GetDouble() };
            case JsonTokenType.True or JsonTokenType.False:
                return new SourceNode(SourceKind.Flag, _file, line, column) { Flag = reader.GetBoolean() };
            // A JSON null becomes a node of its own, which differs from a missing key, for which
            // the indexer returns null.
            default:
                return new SourceNode(SourceKind.Null, _file, line, column);
        }
    }

    private SourceNode ReadObject(ref Utf8JsonReader reader, SourceNode result)
    {
        while (reader.Read() && reader.TokenType != JsonTokenType.EndObject)
        {
            // The position must be taken before the reader moves on to the value, because problems
            // point to the key.
            var (line, column) = Place(reader.TokenStartIndex);
            var key = reader.GetString()!;
            reader.Read();
            // The value is read even if its key is then rejected. Otherwise the loop would take
            // the value for the next key.
            var value = ReadValue(ref reader);
            if (key.Length == 0)
            {
                _problems.Add(new Problem(_file, line, column, "A key must not be empty"));
                continue;
            }

            // The first value stays and later ones are dropped.
            if (result[key] != null)
            {
                _problems.Add(new Problem(_file, line, column, $"The key \"{key}\" stands here twice"));
                continue;
            }

            result.Members.Add(new SourceMember(key, value, line, column));
        }

        return result;
    }

    private (int Line, int Column) Place(long position)
    {
        var at = _lineStarts.BinarySearch((int)position);
        var line = at >= 0 ? at : ~at - 1;
        return (line + 1, (int)position - _lineStarts[line] + 1);
    }
}
