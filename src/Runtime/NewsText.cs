using System.Runtime.CompilerServices;

namespace Kesh.Runtime;

/// <summary>
/// An interpolated text for log lines of level Info. It is built only if a sink wants it. A value that can't be
/// formatted is replaced by its error.
/// </summary>
[InterpolatedStringHandler]
public ref struct NewsText
{
    private DefaultInterpolatedStringHandler _text;

    public NewsText(int literalLength, int formattedCount, out bool isHeard)
    {
        isHeard = Log.IsNewsHeard;
        _text = isHeard ? new DefaultInterpolatedStringHandler(literalLength, formattedCount) : default;
    }

    public void AppendLiteral(string value) => _text.AppendLiteral(value);

    public void AppendFormatted<T>(T value, string? format = null)
    {
        try
        {
            _text.AppendFormatted(value, format);
        }
        catch (Exception error)
        {
            _text.AppendLiteral($"({typeof(T).Name}: {error.Message})");
        }
    }

    public string ToStringAndClear() => _text.ToStringAndClear();
}
