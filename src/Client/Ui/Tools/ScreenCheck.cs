using System.Reflection;
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Content.Facts;
using Kesh.Content.Records;
using Kesh.Core.Amf3;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Ui.Tools;

/// <summary>
/// Finds mistakes in the files of windows, such as files that can't be built, missing pictures and phrases, texts that
/// don't fit or are too small, and roles and events that the code needs but the file doesn't have.
/// </summary>
public sealed class ScreenCheck(string folder, string contentFolder)
{
    private const string Ending = ".xml";
    private const string BaseScreens = "BaseScreenInstaller";

    /// <summary>Size of the smallest game window in which texts must be readable, in pixels.</summary>
    private const int SmallestWidth = 360;

    private const int SmallestHeight = 640;

    /// <summary>Folders of files that only developers see.</summary>
    private static readonly string[] OnlyInEnglish = ["examples/", "dev/"];

    /// <summary>
    /// Attributes of controls that name the element that shows the value. Each control needs one of them.
    /// </summary>
    private static readonly Dictionary<string, string[]> Shows = new()
    {
        ["slider"] = ["bar", "handle"], ["toggle"] = ["mark"], ["input"] = ["label"], ["dropdown"] = ["caption"],
    };

    private readonly ScreenFiles _files = new(folder);
    private readonly List<string> _faults = [];
    private readonly Dictionary<string, Amf?> _phrases = [];

    /// <summary>Codes of the game's languages. The packed content replaces them, if there is any.</summary>
    private string[] _languages = ["en", "ru"];

    /// <summary>Paths of the windows' files, by screen type.</summary>
    private readonly Dictionary<string, List<string>> _windows = [];

    /// <summary>
    /// Roles in each file, by the file's path. Files that cause errors when they are built are left out.
    /// </summary>
    private readonly Dictionary<string, HashSet<string>> _roles = [];

    /// <summary>
    /// Mistakes that were found in a file while another file that uses it was checked. They are reported only if the
    /// file's own check misses them.
    /// </summary>
    private readonly HashSet<string> _foundBeside = [];

    /// <summary>
    /// Finds the roles that the code of a component uses. Each result is a text such as "ButtonRole.Ok File.cs:12 own":
    /// the role, its place in the code, and "own" or "any" for the view that must contain it.
    /// </summary>
    internal Func<string, string[]> ContractOf { get; init; } = ScreenContracts.Of;

    /// <summary>Phrases that the code uses, such as "Bank_title File.cs:12".</summary>
    internal string[] UsedPhrases { get; init; } = PhraseUses.All;

    /// <summary>Checks all files. Returns a line of text for each mistake.</summary>
    public List<string> Run()
    {
        using var log = Log.AddSink((level, line) =>
        {
            if (level == LogLevel.Error)
            {
                _faults.Add(line);
            }
        });
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, SmallestWidth, SmallestHeight);
        using var preview = new ScreenPreview(stage, _files, contentFolder);
        try
        {
            _ = _files.Style;
        }
        catch (FormatException error)
        {
            // Report only this mistake, because it breaks nearly all windows.
            return [error.Message];
        }

        if (BuiltinStorage.LoadTemplate("languages", "en") is { } languages)
        {
            _languages = [.. languages.Content.Keys];
        }

        foreach (var path in Directory.EnumerateFiles(folder, "*" + Ending, SearchOption.AllDirectories).Order(StringComparer.Ordinal))
        {
            Check(Path.GetRelativePath(folder, path)[..^Ending.Length].Replace('\\', '/'), preview);
        }

        _faults.AddRange(_foundBeside.Where(problem => !_faults.Exists(fault => fault.Contains(problem))).ToList());
        CheckTutorial();
        foreach (var kind in Enum.GetValues<AssetKind>().Where(kind => kind != AssetKind.None && !preview.Assets.CanLoad(kind)))
        {
            _faults.Add($"Content may name a {kind}, but {nameof(GameAssets)} has no way to load one");
        }

        CheckUsedPhrases();
        return _faults;
    }

    /// <summary>Checks that all windows and buttons to which the tutorial refers exist.</summary>
    private void CheckTutorial()
    {
        foreach (var phase in DB.Load(Path.Combine(contentFolder, "facts")).GetAll<TutorialPhaseConf>())
        {
            foreach (var dialog in phase.Dialogs.Concat<DialogInfo>(phase.DialogSequence))
            {
                var marks = dialog.Properties;
                var (home, battle) = (dialog as BaseDialogInfo, dialog as BattleDialogInfo);
                ButtonName?[] buttons =
                [
                    marks.HandTypeScreenButtonSelector, marks.MaskScreenButtonSelector, marks.UiBlockerTypeButtonSelector,
                    home?.ShowTrigger.ButtonSelector, home?.HideTrigger.ButtonSelector,
                ];
                string?[] screens =
                [
                    home?.ShowTrigger.ScreenOpenedScreenType, home?.ShowTrigger.ScreenClosedScreenType,
                    home?.HideTrigger.ScreenOpenedScreenType, home?.HideTrigger.ScreenClosedScreenType,
                    battle?.ShowTrigger.ScreenClosedScreenType, battle?.HideTrigger.ScreenClosedScreenType,
                ];
                var unknown = buttons.OfType<ButtonName>().Distinct().Where(button => !Has(button)).Select(static button => $"{button}")
                    .Concat(screens.OfType<string>().Distinct().Where(screen => screen.Length > 0 && !_windows.ContainsKey(screen)));
                foreach (var name in unknown)
                {
                    _faults.Add($"The tutorial's \"{phase.TechnicalName}_{dialog.TechnicalName}\" names what no screen has: {name}");
                }
            }
        }

        // Accept any button if the window's file causes errors, because its roles are unknown then.
        bool Has(ButtonName button) => _windows.GetValueOrDefault(button.Screen, []).Exists(
            path => !_roles.TryGetValue(path, out var roles) || roles.Contains($"{nameof(ButtonRole)}.{button.Role}"));
    }

    private void Check(string path, ScreenPreview preview)
    {
        var root = _files.Get(path);
        switch (root.Name)
        {
            case "screens":
                CheckList(root, path);
                break;
            case "window" or "item" or "part":
                var before = _faults.Count;
                CheckControls(root);
                preview.Show(path);
                if (_faults.Count == before)
                {
                    CheckContract(path, preview.Templates);
                    CheckTexts(path, preview);
                }

                break;
        }
    }

    /// <summary>Checks that each control can show its value. Otherwise it would always look the same.</summary>
    private void CheckControls(MarkupElement element)
    {
        if (Shows.TryGetValue(element.Name, out var names) && !names.Any(element.Has))
        {
            Add(element, $"this {element.Name} never shows its value: it needs {string.Join(" or ", names)}");
        }

        foreach (var child in element.Children)
        {
            CheckControls(child);
        }
    }

    private void CheckList(MarkupElement root, string path)
    {
        foreach (var row in root.Children)
        {
            var windows = MarkupElement.Words(row["src"] ?? "").ToList();
            _windows[row["type"] ?? ""] = windows;
            if (windows.Count == 0)
            {
                Add(row, "no window: src must name its files");
            }

            foreach (var window in windows)
            {
                if (_files.Get(window).Name is not ("window" or ScreenFiles.Broken))
                {
                    Add(row, $"{window} is no window");
                }
            }
        }

        // After a battle, the game opens the screens Deck and Bank behind the splash screen, so they must be built
        // first.
        if (path == BaseScreens)
        {
            if (root.Is("lazy"))
            {
                Add(root, "the base scene must build its screens ahead: without lazy");
            }

            foreach (var row in root.Children)
            {
                if (row["type"] is nameof(ScreenType.Deck) or nameof(ScreenType.Bank) && !row.Is("preload"))
                {
                    Add(row, $"{row["type"]} needs preload=\"true\"");
                }
            }
        }
    }

    private void CheckContract(string path, TemplateLibrary templates)
    {
        var root = templates.GetAlone(path);
        MarkupNames names;
        try
        {
            names = new MarkupNames(templates, root);
        }
        catch (FormatException error)
        {
            _foundBeside.Add(error.Message);
            return;
        }

        _roles[path] = names.Roles;
        CheckPhrases(names);
        if (root["class"] is { } window)
        {
            CheckContract(root, window, names, names.Root);
            CheckWayOut(root, window, names);
        }

        foreach (var (component, view) in names.Components.Where(component => component.Element.File == root.File))
        {
            CheckContract(component, component.Required("type"), names, view);
        }
    }

    /// <summary>Checks whether the file has the roles and events that the element's class uses.</summary>
    private void CheckContract(MarkupElement element, string name, MarkupNames names, MarkupNames.View own)
    {
        for (var type = _files.FindType(name); type != null && type != typeof(Window) && type != typeof(Component); type = type.BaseType)
        {
            var mayLack = type.GetCustomAttribute<MayLackAttribute>()?.Roles.ToHashSet() ?? [];
            foreach (var use in ContractOf(type.Name))
            {
                var (role, place, scope) = use.Split(' ') is [var a, var b, var c] ? (a, b, c) : throw new InvalidOperationException(use);
                if (mayLack.Contains(role.Replace("PhraseOf", nameof(TextRole))) || role.EndsWith(".Unknown", StringComparison.Ordinal))
                {
                    continue;
                }

                if (!(scope == "own" ? own.Roles : names.Roles).Contains(role))
                {
                    Add(element, role.StartsWith("PhraseOf", StringComparison.Ordinal)
                        ? $"no text here has the role {role.Split('.')[1]} and a phrase, into which {place} writes values"
                        : $"nothing here has {role}, which {place} uses");
                }
            }

            foreach (var needed in type.GetCustomAttribute<NeedsEventsAttribute>()?.Names ?? [])
            {
                if (!names.Events.Contains(needed))
                {
                    Add(element, $"no clip here tells \"{needed}\", for which {type.Name} waits");
                }
            }
        }
    }

    /// <summary>Checks that the code handles the window's exit button. Otherwise the button would do nothing.</summary>
    private void CheckWayOut(MarkupElement root, string window, MarkupNames names)
    {
        const string cross = $"{nameof(ButtonRole)}.{nameof(ButtonRole.Exit)}";
        if (!names.Roles.Contains(cross))
        {
            return;
        }

        for (var type = _files.FindType(window); type != null && type != typeof(Window); type = type.BaseType)
        {
            if (Array.Exists(ContractOf(type.Name), use => use.StartsWith(cross + " ", StringComparison.Ordinal)))
            {
                return;
            }
        }

        Add(root, $"{window} never listens to {cross}");
    }

    /// <summary>Checks that texts fit in every language and are readable in the smallest window.</summary>
    private void CheckTexts(string path, ScreenPreview preview)
    {
        foreach (var language in _languages)
        {
            preview.Language = language;
            preview.Show(path);
            preview.Rest();
            foreach (var fault in TextCheck.Find(preview.Canvas))
            {
                _faults.Add($"{path}{Ending}: {fault} in {language}");
            }
        }
    }

    private void CheckPhrases(MarkupNames names)
    {
        if (!OnlyInEnglish.Any(names.Root.Element.File.StartsWith))
        {
            names.PlainTexts.ForEach(text =>
                Add(text, $"\"{text["text"]}\" is the same in every language: it needs a phrase, or a role if the code writes it"));
        }

        // The texts of a piece with parameters come from the files that use it.
        if (!names.Root.Element.Has("params"))
        {
            names.EmptyTexts.ForEach(text => Add(text, "this text is always empty: it needs a phrase, or a role if the code writes it"));
        }

        foreach (var language in _languages)
        {
            foreach (var (code, element) in names.Phrases.Where(phrase => IsMissing(phrase.Key, language)))
            {
                Add(element, $"there is no phrase \"{code}\" in {language}");
            }
        }
    }

    private void CheckUsedPhrases()
    {
        foreach (var use in UsedPhrases)
        {
            var (code, place) = (use[..use.IndexOf(' ')], use[(use.IndexOf(' ') + 1)..]);
            _faults.AddRange(_languages.Where(language => IsMissing(code, language))
                .Select(language => $"{place}: there is no phrase \"{code}\" in {language}"));
        }
    }

    /// <summary>Whether a phrase is missing. If the content wasn't packed, no phrase counts as missing.</summary>
    private bool IsMissing(string phrase, string language)
    {
        if (!_phrases.TryGetValue(language, out var phrases))
        {
            _phrases[language] = phrases = BuiltinStorage.LoadTemplate("phrases", language);
        }

        return phrases?.Content.ContainsKey(phrase) == false;
    }

    private void Add(MarkupElement element, string problem)
    {
        var line = element.Fault(problem).Message;
        if (!_faults.Contains(line))
        {
            _faults.Add(line);
        }
    }
}
