using Kesh.Client.Ui.Roles;
using Kesh.Engine.Text;
using Kesh.Engine.Ui;

namespace Kesh.Client.Ui.Markup;

/// <summary>
/// All elements that markup files may contain, with their attributes and children. Files are checked with it when they
/// are read, and the schema for editors is generated from it.
/// </summary>
/// <remarks>
/// Attributes are listed as "name:type". The type is "yes" for true or false, "number", "numbers" or the name of an
/// enumeration. Without a type, the text isn't checked here. The type of "role" may also be given at the end of an
/// entry.
/// </remarks>
internal static class MarkupSchema
{
    /// <summary>
    /// Word in an element's list of attributes. It means that the element may also have attributes that aren't listed,
    /// such as the properties of a class or the parameters of a file.
    /// </summary>
    public const string Open = "*";

    private const string Place =
        "id role as comment export:yes at size stretch:numbers anchors:numbers pivot rotation:number scale:numbers active:yes " +
        "alpha:number usable:yes touch:yes tag mask order:number safe:yes layout fit preferred min max flex ignore-layout:yes " +
        "border inset:numbers fast-mask:numbers wide:yes wide-at wide-size wide-stretch:numbers wide-layout wide-scale:numbers " +
        "readable wide-readable grows:yes";

    private const string Face = " sprite color mode:ImageMode keep-aspect:yes material";

    private const string ViewOwn = " initial:StateRole localize:yes view-id tags click-sounds:yes";

    private const string Nodes =
        "panel image text button toggle switch slider input dropdown container list scroll video skeleton animator particles " +
        "pattern view use content component";

    private const string ViewParts = " state tween deck-tween clip sound toggle-sound";

    private const string Changes =
        "show hide component rect preferred group image text color control animator tween clip skeleton sound layout list material " +
        "click-sound toggle-click-sound inner";

    private const string Steps =
        "delay image-alpha alpha x y width height scale top anchors pivot x-share preferred-width preferred-height";

    private static readonly Dictionary<string, Type> Enums = new Type[]
    {
        typeof(ButtonRole), typeof(TextRole), typeof(ImageRole), typeof(StateRole), typeof(ContainerRole), typeof(InnerRefRole),
        typeof(ObjectRole), typeof(ColorRole), typeof(ScrollerItemRole), typeof(ToggleRole), typeof(SliderRole),
        typeof(DropdownRole), typeof(ScrollerRole), typeof(AnimatorRole), typeof(VideoPlayerRole), typeof(TextInputRole),
        typeof(ScreenType), typeof(ImageMode), typeof(TextAlign), typeof(TextAnchor),
        typeof(Core.Events.SoundEvent),
    }.ToDictionary(type => type.Name);

    /// <summary>
    /// Entries by element name. Elements inside a state, tween, clip or style are listed with their parent, as in
    /// "state/image". "clip/*" is for all other elements inside a clip.
    /// </summary>
    private static readonly Dictionary<string, Entry> Entries = new Entry[]
    {
        new("window", "class " + Place + Face + ViewOwn + " " + Open, Nodes + ViewParts),
        new("item", "params " + Place + Face + ViewOwn, Nodes + ViewParts),
        new("part", "params", Nodes),
        new("view", Place + Face + ViewOwn, Nodes + ViewParts, nameof(InnerRefRole)),
        new("use", "src when " + Open, Nodes),
        new("content", "", Nodes),
        new("panel", Place + Face + " when", Nodes + " state clip", nameof(ObjectRole)),
        new("image", Place + Face + " when", Nodes, nameof(ImageRole)),
        new("text", Place + " text phrase font font-size:number max-size:number min-size:number align:TextAlign anchor:TextAnchor " +
            "rich:yes wraps:yes color material skip-localization:yes when", Nodes, nameof(TextRole)),
        new("button", Place + Face + " pressed off sound bounce:yes bounce-on down:number up:number when", Nodes, nameof(ButtonRole)),
        new("toggle", Place + Face + " on:yes mark pressed bounce:yes bounce-on down:number up:number", Nodes, nameof(ToggleRole)),
        new("switch", Place + Face + ViewOwn, Nodes + ViewParts, nameof(ToggleRole)),
        new("slider", Place + Face + " value:number least:number most:number bar handle vertical:yes whole:yes", Nodes, nameof(SliderRole)),
        new("input", Place + Face + " label hint max-length:number", Nodes, nameof(TextInputRole)),
        new("dropdown", Place + Face + " caption choices rows row", Nodes, nameof(DropdownRole)),
        new("container", Place + Face + " item items-in test:number", Nodes, nameof(ContainerRole)),
        new(
            "list", Place + Face + " horizontal:yes wide-horizontal:yes gap:number pad:numbers wide-pad:numbers snap:yes"
            + " columns:number column:number scrollbar:yes test:number",
            "row", nameof(ScrollerRole)),
        new("row", "role:ScrollerItemRole src size alone:yes", ""),
        new("scroll", Place + Face + " content horizontal:yes vertical:yes scrollbar:yes", Nodes, nameof(ObjectRole)),
        new("video", Place, Nodes, nameof(VideoPlayerRole)),
        new("skeleton", Place + " data play loop:yes color", Nodes, nameof(ObjectRole)),
        new("animator", Place + Face + " machine", Nodes, nameof(AnimatorRole)),
        new("particles", Place + " recipe", "", nameof(ObjectRole)),
        new("pattern", Place + " sprites cell:numbers gap:numbers row-shift:number column-shift:number color", "", nameof(ObjectRole)),
        new("component", "type id when " + Open, ""),
        new("sound", "role:ButtonRole chain", ""),
        new("toggle-sound", "role:ToggleRole chain", ""),

        new("state", "role:StateRole parents comment show hide play clip stop inner", Changes),
        new("state/show", "on", ""),
        new("state/hide", "on", ""),
        new("state/component", "on type enabled:yes", ""),
        new("state/rect", "on position:numbers size:numbers rotation:number scale:numbers width:number height:number top:number " +
            "bottom:number left:number right:number anchors:numbers pivot relayout:yes " +
            "wide-position:numbers wide-size:numbers wide-anchors:numbers wide-pivot", ""),
        new("state/preferred", "on width:number height:number", ""),
        new("state/group", "on alpha:number usable:yes", ""),
        new("state/image", "on enabled:yes sprite color phase:number opacity:number", ""),
        new("state/text", "on color phrase size:number max-size:number align:TextAlign font", ""),
        new("state/color", "on to:ColorRole", ""),
        new("state/control", "on usable:yes", ""),
        new("state/animator", "on true false trigger reset integer float", ""),
        new("state/tween", "on play stop:yes", ""),
        new("state/clip", "play stop random:yes", ""),
        new("state/skeleton", "on once idle loop:yes data", ""),
        new("state/sound", "event:SoundEvent chain container scope", ""),
        new("state/layout", "on reversed:yes bottom-padding:number", ""),
        new("state/list", "on pad:numbers", ""),
        new("state/material", "on to", ""),
        new("state/click-sound", "role:ButtonRole chain", ""),
        new("state/toggle-click-sound", "role:ToggleRole chain", ""),
        new("state/inner", "on state:StateRole", ""),

        new("tween", "name", Steps),
        new("tween/*", "on from:number to:number time:number min:numbers max:numbers", ""),
        new("deck-tween", "id on curve time:number offset:number", ""),

        new("clip", "name length:number loop:yes on", "alpha color fill position x y rotation scale active size event"),
        new("clip/*", "on keys wide-keys", ""),
        new("clip/event", "at:number name value", ""),

        new("screens", "id:number lazy:yes", "screen always"),
        new("screen", "type:ScreenType order:number preload:yes later:yes src", ""),
        new("always", "src", ""),

        new("style", "", "color font material"),
        new("style/color", "role:ColorRole value", ""),
        new("style/font", "name face color size:number max:number min:number outline:number outline-color shadow:numbers shadow-color " +
            "align:TextAlign anchor:TextAnchor rich:yes wraps:yes spacing:number", ""),
        new("style/material", "name fill phase:number opacity:number", ""),
    }.ToDictionary(entry => entry.Name);

    private static readonly string[] Roots = ["window", "item", "part", "screens", "style"];

    public static IEnumerable<Entry> All => Entries.Values;

    /// <summary>Groups of attributes that many elements have in common.</summary>
    public static IReadOnlyList<Entry> Groups { get; } = [new("place", Place, ""), new("face", Face, ""), new("view-own", ViewOwn, "")];

    public static IReadOnlyList<string> RootNames => Roots;

    public static IReadOnlyDictionary<string, Type> EnumTypes => Enums;

    /// <summary>
    /// Whether files must name the enumeration's members exactly as the code does. This applies to roles, but not to
    /// the engine's enumerations.
    /// </summary>
    public static bool IsNamedExactly(Type type) => type.Namespace?.StartsWith("Kesh.Engine", StringComparison.Ordinal) != true;

    /// <summary>The entry for an element inside another one; null if there is none.</summary>
    public static Entry? Find(string parent, string name) =>
        Entries.GetValueOrDefault($"{parent}/{name}") ?? Entries.GetValueOrDefault($"{parent}/*") ?? Entries.GetValueOrDefault(name);

    public static void CheckRoot(MarkupElement root)
    {
        if (!Roots.Contains(root.Name))
        {
            throw root.Fault($"a file begins with one of <{string.Join(">, <", Roots)}>, not <{root.Name}>");
        }

        CheckAttributes(root, Entries[root.Name]);
    }

    /// <summary>Checks an element's children and their attributes, but not the element's own attributes.</summary>
    public static void Check(MarkupElement element)
    {
        if (element.Children.Count == 0)
        {
            return;
        }

        // Find the entry by name alone, because the element's parent isn't known here. So an "image" inside a state may
        // have children like any other image, although they have no effect.
        if (!Entries.TryGetValue(element.Name, out var entry))
        {
            throw element.Fault($"there is no element <{element.Name}>");
        }

        foreach (var child in element.Children)
        {
            if (!entry.Children.Contains(child.Name))
            {
                throw child.Fault(entry.Children.Count == 0
                    ? $"<{element.Name}> holds nothing"
                    : $"<{element.Name}> can't hold <{child.Name}>, only {string.Join(", ", entry.Children)}");
            }

            CheckAttributes(child, Find(element.Name, child.Name)!);
        }
    }

    /// <summary>Checks the element that takes the place of a "use" element, and everything inside it.</summary>
    public static void CheckUsed(MarkupElement element)
    {
        CheckAttributes(element, Entries[element.Name]);
        CheckBelow(element);
    }

    private static void CheckBelow(MarkupElement element)
    {
        Check(element);
        foreach (var child in element.Children)
        {
            CheckBelow(child);
        }
    }

    private static void CheckAttributes(MarkupElement element, Entry entry)
    {
        foreach (var (name, text) in element.Attributes)
        {
            if (!entry.Attributes.TryGetValue(name, out var type))
            {
                // Skip properties of a class, which begin with a capital letter, and everything that a "use" element
                // passes to its file.
                if (entry.IsOpen && (element.Name == "use" || char.IsUpper(name[0])))
                {
                    continue;
                }

                throw element.Fault($"<{element.Name}> has no {name}; it has {string.Join(", ", entry.Attributes.Keys)}");
            }

            // Text in braces is a parameter. It can't be checked here, because its value is known only when another
            // file uses this file.
            if (!text.Contains('{') && type != "")
            {
                CheckValue(element, text, type);
            }
        }
    }

    private static void CheckValue(MarkupElement element, string text, string type)
    {
        switch (type)
        {
            case "yes":
                element.ReadBool(text);
                break;
            case "number":
                element.ReadNumber(text);
                break;
            case "numbers":
                element.ReadNumbers(text);
                break;
            default:
                var members = Enums[type];
                if (!(IsNamedExactly(members) ? Enum.IsDefined(members, text) : Enum.TryParse(members, text.Replace("-", ""), true, out _)))
                {
                    throw element.NoMember(members, text);
                }

                break;
        }
    }

    /// <param name="AttributeText">Attributes of the element, with their types.</param>
    /// <param name="Content">Names of the elements that this element may contain.</param>
    /// <param name="Role">Type of the attribute "role" if <paramref name="AttributeText"/> gives it no type.</param>
    internal sealed record Entry(string Name, string AttributeText, string Content, string Role = "")
    {
        public bool IsOpen { get; } = AttributeText.EndsWith(Open, StringComparison.Ordinal);

        /// <summary>Types of the attributes by name.</summary>
        public IReadOnlyDictionary<string, string> Attributes { get; } = MarkupElement.Words(AttributeText)
            .Where(word => word != Open)
            .Select(word => word.Split(':'))
            .ToDictionary(parts => parts[0], parts => parts.Length > 1 ? parts[1] : parts[0] == "role" ? Role : "");

        public IReadOnlySet<string> Children { get; } = MarkupElement.Words(Content).ToHashSet();
    }
}
