namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Finds moments in which a large part of the window flashes. Each frame is a list of grey values from 0 to 255, one
/// for each cell of a coarse grid such as 16 × 9.
/// </summary>
public static class FlashCheck
{
    /// <summary>Share of the cells that change at once when a flash begins or ends.</summary>
    private const float FlashShare = 0.2f;

    private const int FlashStep = 20;

    /// <summary>Maximum difference at which a cell looks the same before and after a flash.</summary>
    private const int SameStep = 7;

    /// <summary>Maximum length of a flash that begins or ends in a single frame, in frames.</summary>
    private const int MaxFlash = 60;

    /// <summary>Maximum length of a flash that fades in and out, in frames.</summary>
    private const int MaxSoftFlash = 30;

    /// <summary>Share of the cells that change at once in a cut.</summary>
    private const float CutShare = 0.3f;

    private const int CutStep = 25;

    /// <summary>Maximum distance of two cuts that look like a flash, in frames.</summary>
    private const int MaxPause = 12;

    /// <summary>
    /// Returns the first frame of each flash, and the first one after it. In a flash, much changes at once, and a
    /// moment earlier or later the window looks as on the other side of this change. Two cuts within a moment are a
    /// flash, too. Steps in the same direction in a row count as one cut, because that is how a quick fade looks.
    /// </summary>
    public static IEnumerable<(int First, int End)> Find(IReadOnlyList<byte[]> frames)
    {
        var (cut, free) = (-MaxPause, 1);
        for (var i = 1; i < frames.Count; i++)
        {
            var changed = FindChanged(frames[i - 1], frames[i], FlashStep);
            var isCut = FindChanged(frames[i - 1], frames[i], CutStep).Count >= CutShare * frames[i].Length;
            var isSameCut = isCut && cut == i - 1 && Continues(frames[i - 2], frames[i - 1], frames[i]);
            var longest = IsFade(frames, i) ? MaxSoftFlash : MaxFlash;
            var found = changed.Count < FlashShare * frames[i].Length ? null
                : FindSame(frames, i - 1, changed, i + 1, 1, longest) is { } end ? (i, end)
                : FindSame(frames, i, changed, i - 2, -1, longest) is { } last ? (last + 1, i)
                : isCut && !isSameCut && i - cut <= MaxPause ? (cut, i)
                : ((int First, int End)?)null;
            if (found is { } flash && flash.First >= free)
            {
                yield return flash;
                free = flash.End + 1;
            }

            cut = isCut ? i : cut;
        }
    }

    private static List<int> FindChanged(byte[] before, byte[] after, int step) =>
        [.. Enumerable.Range(0, after.Length).Where(cell => Math.Abs(after[cell] - before[cell]) > step)];

    /// <summary>
    /// Whether the window also changes in the same direction in the frame before or after the given one.
    /// </summary>
    private static bool IsFade(IReadOnlyList<byte[]> frames, int frame)
    {
        return IsSimilar(frame - 1) || IsSimilar(frame + 1);

        bool IsSimilar(int other) => other > 0 && other < frames.Count
            && FindChanged(frames[other - 1], frames[other], SameStep).Count(cell => Math.Sign(Step(other, cell)) == Math.Sign(Step(frame, cell)))
            >= FlashShare * frames[frame].Length;

        int Step(int to, int cell) => frames[to][cell] - frames[to - 1][cell];
    }

    /// <summary>
    /// Whether most cells that change between the last two frames already changed in the same direction before.
    /// </summary>
    private static bool Continues(byte[] first, byte[] second, byte[] third)
    {
        var changed = FindChanged(second, third, CutStep);
        return changed.Count(cell => Math.Sign(second[cell] - first[cell]) == Math.Sign(third[cell] - second[cell])) * 2 > changed.Count;
    }

    /// <summary>
    /// Returns the nearest frame that looks like the given one in enough of the cells; null if there is none within a
    /// moment.
    /// </summary>
    /// <param name="frames">All frames.</param>
    /// <param name="like">Number of the frame to compare with.</param>
    /// <param name="cells">The cells that are compared.</param>
    /// <param name="start">Number of the first frame to try.</param>
    /// <param name="direction">1 to try later frames, -1 to try earlier ones.</param>
    /// <param name="longest">Maximum length of the flash, in frames.</param>
    private static int? FindSame(IReadOnlyList<byte[]> frames, int like, List<int> cells, int start, int direction, int longest)
    {
        for (var i = start; i >= 0 && i < frames.Count && Math.Abs(i - like) <= longest + 1; i += direction)
        {
            if (cells.Count(cell => Math.Abs(frames[i][cell] - frames[like][cell]) <= SameStep) >= FlashShare * frames[i].Length)
            {
                return i;
            }
        }

        return null;
    }
}
