/*
 * Builds log texts from values and writes them through Runtime.Log. The CLog methods only choose a
 * colour and pass everything to ColorLog, which drops the line if debug is true. As that is their
 * default, a call must pass false to write anything. Log, LogEr, Alert and PrintList have no such
 * switch. In GetSeq the flag works the other way round: true produces the text.
 */
using Kesh.Core.App;
using Kesh.Core.Text;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Core.Logging;

/// <summary>Writes log lines for developers. Coloured lines are only written if <c>debug</c> is false.</summary>
public static class ColorLogUtils
{
    public static void CLog(object? text, object? addition = null, bool debug = true) =>
        ColorLog(text, "lime", debug, null, addition);

    /// <summary>
    /// The name needs an addition after it: CLog("a", "b") takes "b" as the addition. To write such
    /// a line, pass the flag by name, as in CLog("a", "b", debug: false).
    /// </summary>
    public static void CLog(object? text, string name, object? addition, bool debug = true) =>
        ColorLog(text, "lime", debug, name, addition);

    public static void CLogBlue(object? text, object? addition = null, bool debug = true) =>
        ColorLog(text, "cyan", debug, null, addition);

    public static void CLogBlue(object? text, string name, object? addition, bool debug = true) =>
        ColorLog(text, "cyan", debug, name, addition);

    public static void CLogRed(object? text, object? addition = null, bool debug = true) =>
        ColorLog(text, "red", debug, null, addition);

    public static void CLogRed(object? text, string name, object? addition, bool debug = true) =>
        ColorLog(text, "red", debug, name, addition);

    public static void CLogYel(object? text, object? addition = null, bool debug = true) =>
        ColorLog(text, "yellow", debug, null, addition);

    public static void CLogYel(object? text, string name, object? addition, bool debug = true) =>
        ColorLog(text, "yellow", debug, name, addition);

    /// <summary>
    /// The value is both the text and the choice of colour: lime for true, red for false.
    /// </summary>
    public static void CLogBool(bool value, object? addition = null, bool debug = true) =>
        ColorLog(value, value ? "lime" : "red", debug, null, addition);

    public static void ColorLog(object? text, string color, bool debug, string? name, object? addition)
    {
        // Returns before any text is formatted, but the caller has already computed the arguments.
        if (debug)
        {
            return;
        }

        var prefix = BuildConfig.IsStoreBuild() ? "" : "#color# ";
        // Without an addition the name is left out too.
        var behind = addition == null ? "" : $": {(name.IsEmpty() ? "" : " " + name)}{Readable(addition)}";
        // Log alone would mean the method of this class, so the logger needs its namespace. The
        // number at the end is the current frame.
        Runtime.Log.Info($"{prefix}<color={color}><b>{Readable(text)}</b></color>{behind} [{FrameLoop.CurrentFrame}]");
    }

    /// <summary>
    /// A null text writes nothing, even if there is an addition.
    /// </summary>
    public static void Log(object? text, object? addition = null)
    {
        if (text != null)
        {
            Runtime.Log.Info($"${Readable(text)}{Readable(addition)}");
        }
    }

    /// <summary>
    /// Unlike Log, this also writes a line for a null text, and it formats dates in the default
    /// way, without Readable.
    /// </summary>
    public static void LogEr(object? text, object? addition = null) =>
        Runtime.Log.Error($"[{FrameLoop.CurrentFrame}] {text}{(addition == null ? "" : $": {addition}")}");

    public static void Alert(string message) => Runtime.Log.Info($"[ALERT] {message}");

    /// <summary>
    /// Only returns the text, so calls can be chained: "hit".AddParam(5).AddParam("hp", 3) gives
    /// "hit (5) (hp: 3)".
    /// </summary>
    public static string AddParam(this object? text, object? addition) => $"{Readable(text)} ({Readable(addition)})";

    public static string AddParam(this object? text, string name, object? addition) =>
        $"{Readable(text)} ({name}: {Readable(addition)})";

    public static string Join<T>(this IEnumerable<T> sequence, string delimeter = ", ") =>
        string.Join(delimeter, sequence);

    /// <summary>Returns the joined text if <paramref name="debug"/> is true; otherwise an empty text.</summary>
    public static string GetSeq<T>(this IEnumerable<T> sequence, string delimeter = ", ", bool debug = false) =>
        debug ? sequence.Join(delimeter) : "";

    /// <summary>
    /// An empty list is joined to an empty text, not null, so a line is still written.
    /// </summary>
    public static void PrintList<T>(this IEnumerable<T> list, string delimeter = ", ") => Log(list.Join(delimeter));

    /// <summary>
    /// Changes only dates. A null stays null and leaves nothing in the interpolated texts.
    /// </summary>
    private static object? Readable(object? value) => value is DateTime date ? date.ToLongCyrString() : value;
}
