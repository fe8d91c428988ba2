/*
 * Reads the checklist from its JSON file, applies at most one change, writes the file back if
 * there was one, and prints all points by group. Run returns 0, or 1 for a change it can't
 * interpret, in which case it neither writes nor prints the list.
 */
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;
using System.Text.Json.Serialization;
using Kesh.Client.DevTools.Overlay;
using Kesh.Content.Facts;
using Kesh.Runtime;

namespace Kesh.Ui.Tool;

/// <summary>Prints the checklist for windows and ticks its points off. The ticks are in its file.</summary>
internal static class Checklist
{
    /// <summary>
    /// Default values are left out, so an open point has no "complete" entry in the file. The
    /// relaxed encoder keeps characters such as apostrophes readable instead of escaping them.
    /// </summary>
    private static readonly JsonSerializerOptions Form = new()
    {
        WriteIndented = true, PropertyNamingPolicy = JsonNamingPolicy.CamelCase, Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping,
        DefaultIgnoreCondition = JsonIgnoreCondition.WhenWritingDefault,
    };

    /// <param name="change">
    /// Number of the point to tick off or, if that was already done, to open again. "clear" removes all ticks. Null
    /// changes nothing.
    /// </param>
    public static int Run(string? change)
    {
        var file = AssetFolder.Path($"facts/{nameof(UiInspectionChecklist)}.json");
        var list = (UiInspectionChecklist)DB.Read(Path.GetFileName(file), File.ReadAllText(file), typeof(UiInspectionChecklist))!;
        // The numbers run on across groups: after a group of 4 points, the next starts at 5. The
        // list holds the groups' own members, so a tick set through it is saved with them.
        var members = list.Groups.SelectMany(static group => group.Checklist).ToList();
        if (change == "clear")
        {
            list.ClearChecklist();
        }
        else if (int.TryParse(change, NumberStyles.None, CultureInfo.InvariantCulture, out var number) && number > 0 && number <= members.Count)
        {
            members[number - 1].Complete ^= true;
        }
        else if (change != null)
        {
            Console.Error.WriteLine($"There is no point {change}, only 1 to {members.Count}");
            return 1;
        }

        if (change != null)
        {
            File.WriteAllText(file, $"{JsonSerializer.Serialize(list, Form)}\n");
        }

        foreach (var group in list.Groups)
        {
            Console.WriteLine(group.Name);
            foreach (var member in group.Checklist)
            {
                Console.WriteLine(Paint(member, $"{(member.Complete ? '✓' : ' ')} {members.IndexOf(member) + 1}. {member.Text}"));
            }
        }

        return 0;
    }

    private static string Paint(GroupMember member, string line)
    {
        var color = member.GetIdGuiColor();
        // Redirected output gets no colour codes, which would end up as stray characters in a
        // file.
        return Console.IsOutputRedirected || !member.Complete ? line : $"\e[38;2;{color.R};{color.G};{color.B}m{line}\e[0m";
    }
}
