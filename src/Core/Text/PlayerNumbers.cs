using System.Globalization;

namespace Kesh.Core.Text;

/// <summary>How numbers are written in all texts for players.</summary>
public static class PlayerNumbers
{
    /// <summary>
    /// Format with a no-break space between the thousands, so that lines don't break inside a number. In custom formats
    /// such as "#,0", the comma stands for that space.
    /// </summary>
    public static NumberFormatInfo Format { get; } = NumberFormatInfo.ReadOnly(new NumberFormatInfo { NumberGroupSeparator = "\u00a0" });
}
