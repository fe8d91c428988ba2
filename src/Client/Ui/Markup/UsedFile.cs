using System.Text.RegularExpressions;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Markup;

/// <summary>Combines a file with the "use" element that includes it.</summary>
/// <remarks>
/// The file lists its parameters in "params". If the "use" element has an attribute with the name of a parameter, the
/// attribute's text replaces "{name}" and "{name|default}" in the file. Its other attributes, except "src", "when" and
/// "id", go to the file's outermost element. The children of the "use" element replace the file's "content" element. If
/// the file has no "content" element, the children are added at the end of the outermost element.
/// </remarks>
internal static partial class UsedFile
{
    /// <summary>Name of the element that is replaced by the children of the "use" element.</summary>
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

        // Leave out the id. It belongs to the file that contains the "use" element, and the used file has ids of its
        // own.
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
            [.. filled.Attributes.Where(a => a.Key != "params" && (a.Key == "id" || use[a.Key] == null || given.ContainsKey(a.Key))), .. own],
            [.. children], use);

        // Check the element again, because the values of its parameters are known only now.
        MarkupSchema.CheckUsed(merged);
        return merged;
    }

    /// <summary>The file with the default values of its parameters.</summary>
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

            // Leave out an attribute if its parameter has no value. Only "when" stays: if it is empty, the element
            // isn't built.
            if (value != "" || text == "" || name == "when")
            {
                attributes.Add(new(name, value));
            }
        }

        // Replace the "content" element with the children of the "use" element. If there are none, the children of
        // "content" itself are used.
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

    // A parameter begins with a letter, because "{0}" is a placeholder in texts.
    [GeneratedRegex(@"\{([a-z][a-z0-9-]*)(\|([^}]*))?\}")]
    private static partial Regex Parameter();
}
