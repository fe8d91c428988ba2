/*
 * Checks which text a phrase code turns into before and after the content is loaded, and where the
 * list of languages comes from. The constructor points static members of ResourceManagerExt and
 * BuiltinStorage at a temporary folder and at a field, so a test switches the language by
 * assigning _language. Write puts encoded files into that folder, where the lookups find them.
 */
using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Engine.Ui;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

public class PhraseTests : ScreenFixture
{
    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;
    private string _language = "ru";

    public PhraseTests()
    {
        ResourceManagerExt.Source = new GameAssets(Stage, _folder);
        BuiltinStorage.GetLanguageCode = () => _language;
        // The file holds a backslash followed by an n, not a line break. The tests expect a real
        // line break on the screen.
        Write("ru", "phrases", ("hello", "Привет,\\nмир"));
        Write("en", "phrases", ("hello", "Hello {0}"));
    }

    /// <summary>
    /// GetLanguageCode is static and outlives this object, so it gets a fixed "en" again instead of
    /// reading the field of a finished test.
    /// </summary>
    public override void Dispose()
    {
        BuiltinStorage.GetLanguageCode = () => "en";
        Directory.Delete(_folder, recursive: true);
        base.Dispose();
    }

    [Fact]
    public void Before_the_content_is_loaded_the_programs_own_phrases_are_shown()
    {
        var view = ShowView("<item localize='true'><text role='Title' phrase='hello'/><text role='Info' phrase='lost'/><text role='Level' text='1'/></item>");
        Assert.Equal(("Привет,\nмир", "lost"), (view.GetText(TextRole.Title)!.Value, view.GetText(TextRole.Info)!.Value));
        _language = "en";
        // Setting values looks the phrase up again in the language that is now current, so "hello"
        // becomes "Hello {0}" and the 7 fills the gap.
        view.SetTextValues(TextRole.Title, 7);
        Assert.Equal("Hello 7", view.GetText(TextRole.Title)!.Value);
        view.SetTextValues(TextRole.Info, 7);
        Assert.Equal("lost", view.GetText(TextRole.Info)!.Value);
        using var log = new CapturedLog();
        view.SetTextValues(TextRole.Level, 2);
        Assert.Contains(log.Lines, line => line.Contains("Level"));
    }

    [Fact]
    public void A_window_fills_in_the_phrases_of_all_its_inner_views()
    {
        Files["deep.xml"] = "<window><view id='a'><view id='b'><text id='t' phrase='hello'/></view></view></window>";
        // The same file is built twice, as an always present window and as Home, so two labels are
        // expected.
        Start("<screens lazy='true'><always src='deep'/><screen type='Home' src='deep'/></screens>");
        ScreenType.Home.Open();
        Assert.Equal(["Привет,\nмир", "Привет,\nмир"], Canvas.Children.Select(window => window.Find("a/b/t")!.Get<Label>()!.Text));
    }

    [Fact]
    public void Once_the_content_is_loaded_its_phrases_are_shown()
    {
        var phrases = Amf.NewArray();
        phrases["a"] = Amf.NewArray();
        (phrases["a"]["id"], phrases["a"]["code"], phrases["a"]["title"]) = (1, "hello", "Good day");
        // With a storage present, "hello" comes from its table and not from the folder, and an
        // unknown code is marked as "!lost!" instead of appearing bare.
        Storage.Value = new Storage();
        Storage.Value.AddFileBinary("phrases", phrases);
        var view = ShowView("<item localize='true'><text role='Title' phrase='hello'/><text role='Info' phrase='lost'/></item>");
        Assert.Equal(("Good day", "!lost!"), (view.GetText(TextRole.Title)!.Value, view.GetText(TextRole.Info)!.Value));
    }

    [Fact]
    public void The_available_languages_come_from_a_file_or_are_Russian_and_English()
    {
        Assert.Equal(["ru", "en"], BuiltinStorage.GetAvailableLanguageCodes());
        // The current language is still "ru", yet the list written under "en" is found.
        Write("en", "languages", ("en", "English"), ("de", "Deutsch"));
        Assert.Equal(["en", "de"], BuiltinStorage.GetAvailableLanguageCodes());
        Assert.Null(ResourceManagerExt.LoadBinaryFromResources("../" + Path.GetFileName(_folder) + "x/secret", isNullable: true));
    }

    /// <summary>
    /// Writes one table, keyed by code, in which each entry has a title.
    /// </summary>
    private void Write(string language, string template, params (string Code, string Title)[] entries)
    {
        var root = Amf.NewArray();
        foreach (var (code, title) in entries)
        {
            root[code] = Amf.NewArray();
            root[code]["title"] = title;
        }

        var path = Path.Combine(_folder, $"Storage/shr/a/{language}/{template}.amf");
        Directory.CreateDirectory(Path.GetDirectoryName(path)!);
        File.WriteAllBytes(path, root.Encode());
    }
}
