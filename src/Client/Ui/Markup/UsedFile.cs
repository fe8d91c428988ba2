using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// Fits a file to where it is used. Attributes that the file names in its "params" fill "{name}" and "{name|otherwise}"
/// inside it; all others go to its outermost element. What stands between the tags comes where the file says
/// "content", or else to the end of its outermost element.
/// </summary>
internal static partial class UsedFile
{
    /// <summary>Holds what the user of a file puts into it.</summary>
    public const string Content = "content";

    public static MarkupElement Expand(MarkupElement use, MarkupElement root)
    {
        if (root.Name == ScreenFiles.Broken)
        {
            Log.Error($"#ui# {use.Fault($"{root.File} can't be used").Message}");
            return MakeNotice(use, root["text"]!);
        }

        if (root.Name is not ("item" or "part") || (root.Name == "part" && root.Children.Count != 1))
        {
            throw use.Fault($"{root.File} is no <item>, nor a <part> with one element");
        }

        var parameters = MarkupElement.Words(root["params"] ?? "");
        var given = use.Attributes.Where(a => parameters.Contains(a.Key)).ToDictionary();

        // The id belongs to the file around it; inside, the outermost element keeps its own.
        var own = use.Attributes.Where(a => a.Key is not ("src" or "when" or "id") && !given.ContainsKey(a.Key)).ToArray();
        var (name, top) = root.Name == "item" ? ("view", root) : (root.Children[0].Name, root.Children[0]);
        var filled = Fill(top, given, use);
        IEnumerable<MarkupElement> children = filled.Children;
        if (use.Children.Count > 0 && !HasPlaceForContent(top))
        {
            children = children.Append(Given(use));
        }

        var merged = new MarkupElement(
            name, filled.File, filled.Line,
            [.. filled.Attributes.Where(a => a.Key != "params" && (a.Key == "id" || use[a.Key] == null)), .. own],
            [.. children], use);

        // Values may have come only now.
        MarkupSchema.CheckUsed(merged);
        return merged;
    }

    /// <summary>The file as it is where nobody gives it anything.</summary>
    public static MarkupElement FillAlone(MarkupElement root) => root.Has("params") ? Fill(root, [], null) : root;

    private static MarkupElement MakeNotice(MarkupElement use, string problem)
    {
        var text = new MarkupElement("text", use.File, use.Line, [new("text", problem), new("rich", "false"), new("font-size", "24")], []);
        var place = use.Attributes.Where(a => a.Key is "id" or "at" or "size" or "stretch");
        return new MarkupElement("panel", use.File, use.Line, [.. place, new("color", "#78143c")], [text]);
    }

    private static MarkupElement Fill(MarkupElement element, Dictionary<string, string> given, MarkupElement? use)
    {
        var attributes = new List<KeyValuePair<string, string>>(element.Attributes.Count);
        foreach (var (name, text) in element.Attributes)
        {
            var value = text.Contains('{') ? Parameter().Replace(text, match => ValueOf(match, given)) : text;

            // One that nobody gives is as if it weren't written. "when" needs to know.
            if (value != "" || text == "" || name == "when")
            {
                attributes.Add(new(name, value));
            }
        }

        // What the file itself has there stays only if its user brings nothing.
        var children = element.Children.SelectMany(child => child.Name != Content ? [Fill(child, given, use)]
            : use?.Children.Count > 0 ? [Given(use)]
            : child.Children.Select(own => Fill(own, given, use)));
        return new MarkupElement(element.Name, element.File, element.Line, [.. attributes], [.. children], use);
    }

    private static MarkupElement Given(MarkupElement use) => new(Content, use.File, use.Line, [], [.. use.Children]);

    private static bool HasPlaceForContent(MarkupElement element) =>
        element.Name == Content || element.Children.Any(HasPlaceForContent);

    private static string ValueOf(Match match, Dictionary<string, string> given) =>
        given.GetValueOrDefault(match.Groups[1].Value) ?? match.Groups[3].Value;

    // Starts with a letter: "{0}" belongs to a text.
    [GeneratedRegex(@"\{([a-z][a-z0-9-]*)(\|([^}]*))?\}")]
    private static partial Regex Parameter();
}
