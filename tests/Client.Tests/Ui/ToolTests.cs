/*
 * Tests the check of the screen files, the schema for editors and the numbers of the role
 * enumerations. Some tests write small XML files into a temporary folder, run ScreenCheck over it
 * and search the returned list of fault texts. They delete the folder in a finally block, so it
 * goes away even when an assertion fails. The other tests use the game's real files and
 * enumerations: its screens must give no faults, the stored schema must equal the output of
 * SchemaWriter and accept every screen, and the role numbers must be unique.
 */
using System.Xml;
using System.Xml.Schema;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Runtime;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

public class ToolTests
{
    [Fact]
    public void The_check_finds_no_faults_in_the_games_screens()
    {
        using var log = new CapturedLog();
        // The first path is the folder with the screens, the second the content that lies beside
        // the built tests. Run returns its faults as texts, so a failing assertion shows what is
        // wrong in which file.
        Assert.Empty(new ScreenCheck(AssetFolder.Path("screens"), Path.Combine(System.AppContext.BaseDirectory, "content")).Run());
    }

    /// <summary>
    /// When a phrase is renamed in the content, the code may still use its old name. The check must report this.
    /// </summary>
    [Fact]
    public void The_check_reports_missing_phrases_that_the_code_uses()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            File.WriteAllText(Path.Combine(folder, "style.xml"), "<style/>");
            using var log = new CapturedLog();
            var content = Path.Combine(System.AppContext.BaseDirectory, "content");
            // A use is a phrase, a space and the place in the code. The two uses given here differ
            // in whether the content has the phrase: Purchase_failed exists, Purchase_fallen
            // doesn't.
            var faults = new ScreenCheck(folder, content) { UsedPhrases = ["Purchase_failed Shop.cs:1", "Purchase_fallen Shop.cs:2"] }.Run();
            // The missing phrase must be reported once for each language. The last word of a fault
            // is the language, so the sorted last words must equal the list of languages, which
            // therefore has to be in ordinal order too.
            Assert.Equal(
                ChangedContent.GetLanguages(content),
                faults.Where(static fault => fault.StartsWith("Shop.cs:2: there is no phrase \"Purchase_fallen\""))
                    .Select(static fault => fault.Split(' ')[^1]).Order(StringComparer.Ordinal));
            // Without this, a check that reports every phrase as missing would pass as well.
            Assert.DoesNotContain(faults, static fault => fault.StartsWith("Shop.cs:1"));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }

        // The check must find phrases however the code names them. These five are in a call, a choice, a constant, a
        // member and a parameter.
        string[] known = ["Purchase_info", "Tutor_leave", "HighSpeed", "PopupSelectAvatarGetFirst", "Purchase_refused"];
        // Except leaves the phrases that were not found, so a failure names them. Only the first
        // word of a use counts, because the place in the code follows it.
        Assert.Equal([], known.Except(PhraseUses.All.Select(static use => use.Split(' ')[0])));
    }

    /// <summary>
    /// All the faulty files lie in one folder and are checked in a single run. Several assertions
    /// search for words without naming a file, such as "always empty" or "there is no sound", so a
    /// new file with a fault of the same kind can break an assertion that was meant for another
    /// one.
    /// </summary>
    [Fact]
    public void The_check_reports_each_kind_of_fault_in_the_files_of_screens()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            File.WriteAllText(Path.Combine(folder, "style.xml"), "<style/>");
            File.WriteAllText(Path.Combine(folder, "bad.xml"), "<item>\n<pannel/></item>");
            // Three faults are expected here: the screens are lazy, Deck has no preload, and Hint
            // names no file. Home must lead to even.xml, because the tutorial below refers to its
            // buttons.
            File.WriteAllText(Path.Combine(folder, "BaseScreenInstaller.xml"),
                "<screens lazy='true'><screen type='Deck' src='bad'/><screen type='Home' src='even'/>"
                + "<screen type='Quests' src='lost'/><screen type='Hint'/></screens>");
            _ = Directory.CreateDirectory(Path.Combine(folder, "facts"));
            // The names of the phase and of the dialog make up "home_ok" in the faults. The screen
            // Hom doesn't exist, and Home has a button Ok but none with the role Fight. The
            // selector for Quests must not add a third fault of this kind.
            File.WriteAllText(Path.Combine(folder, "facts", "TutorialPhaseConf.json"), """
                { "technicalName": "home", "dialogSequence": [{ "technicalName": "ok",
                  "showTrigger": { "screenOpenedScreenType": "Hom" }, "hideTrigger": { "buttonSelector": { "screen": "Home", "role": "Ok" } },
                  "properties": { "handTypeScreenButtonSelector": { "screen": "Home", "role": "Fight" },
                    "maskScreenButtonSelector": { "screen": "Quests", "role": "Ok" } } }] }
                """);
            // This role is spelt Pierce and the one in lost-row.xml Pearce, so that the assertions
            // can tell a fault in a window from one in a file that is reached through a list's
            // row.
            File.WriteAllText(Path.Combine(folder, "lost.xml"), "<window><use src='piece' role='Pierce'/></window>");
            File.WriteAllText(Path.Combine(folder, "list.xml"), "<window><list role='Items'><row role='Item' src='lost-row'/></list></window>");
            File.WriteAllText(Path.Combine(folder, "lost-row.xml"), "<item size='9 9'><use src='piece' role='Pearce'/></item>");
            File.WriteAllText(Path.Combine(folder, "picture.xml"), "<item><image sprite='no/such'/></item>");
            // The event comes at 3 s, but the clip ends after 0.3 s, so it lies outside the clip.
            File.WriteAllText(Path.Combine(folder, "late.xml"), "<item>\n<clip name='out' length='0.3'><event at='3' name='finish'/></clip></item>");
            File.WriteAllText(Path.Combine(folder, "typo.xml"), "<window localise='true'/>");
            File.WriteAllText(Path.Combine(folder, "row.xml"), "<item size='9 9'><list><row role='Item' src='nowhere'/></list></item>");
            File.WriteAllText(Path.Combine(folder, "piece.xml"), "<item/>");
            // The wrong position stands in uses.xml, but the fault names both places: first the
            // line of the use, then the used file, as in "uses.xml:2: in piece.xml:1".
            File.WriteAllText(Path.Combine(folder, "uses.xml"), "<item>\n<use src='piece' at='botom 0 5'/></item>");
            File.WriteAllText(Path.Combine(folder, "badge.xml"), "<part params='phrase'><image><text phrase='{phrase}'/></image></part>");
            // The first use leaves out the phrase that badge.xml passes on to its text, the second
            // gives one. Only the first may be reported as always empty.
            File.WriteAllText(Path.Combine(folder, "blank.xml"), "<item size='9 9'>\n<use src='badge'/><use src='badge' phrase='Popup_ok'/></item>");
            File.WriteAllText(Path.Combine(folder, "alert.xml"), "<window class='PopupAlertWindow'/>");
            File.WriteAllText(Path.Combine(folder, "shut.xml"), "<window class='PopupAlertWindow'><button role='Exit'/></window>");
            // The text must not be reported as being the same in every language, but the window
            // still needs a phrase for its Title.
            File.WriteAllText(Path.Combine(folder, "round.xml"), "<window class='RoundWindow'><text role='Title' text='Round 1'/></window>");
            File.WriteAllText(Path.Combine(folder, "tile.xml"), "<item><state role='Active'/>\n<component type='CardView'/></item>");
            File.WriteAllText(Path.Combine(folder, "long.xml"), "<item size='80 30'><text text='Incomprehensibilities everywhere'/><text text='a'/></item>");
            // Letters of size 20 come to 9.6 pixels here, which is a factor of 0.48. By the same
            // factor, size 21 gives 10.08 pixels, and that is accepted.
            File.WriteAllText(
                Path.Combine(folder, "tiny.xml"),
                "<item size='300 60'><text text='1/2' font-size='20'/><text text='2/2' font-size='21'/></item>");
            // Holds a misspelt field and a misspelt sound. The sound ui/close must be found,
            // because exactly one missing sound is expected in the whole run.
            File.WriteAllText(Path.Combine(folder, "parts.xml"), """
                <item><button/><sound role="Ok" chain="ui/clik"/><sound role="Exit" chain="ui/close"/><component type="PopIn" Ofset="3"/></item>
                """);
            // The counterpart to parts.xml: a correct field, and a state that switches the same
            // component off. No fault may mention this file.
            File.WriteAllText(Path.Combine(folder, "state.xml"), """
                <item><component type="PopIn" Offset="3"/><state role="Active"><component type="PopIn" enabled="false"/></state></item>
                """);
            File.WriteAllText(Path.Combine(folder, "even.xml"), "<item size='9 9'><text role='Title'/><button role='Ok'/></item>");
            // The four controls on the first line have nothing that shows their value. Those on
            // the second line each refer to the element with the id "a" and must be accepted.
            File.WriteAllText(Path.Combine(folder, "same.xml"), """
                <item size="9 9"><slider/><toggle/><input/><dropdown/>
                  <slider bar="a"/><slider handle="a"/><toggle mark="a"/><input label="a"/><dropdown caption="a"/><text id="a"/></item>
                """);
            // The row brings in the button Ok from even.xml, while the text Count lies inside a
            // view of its own. The contract below tells the two cases apart.
            File.WriteAllText(Path.Combine(folder, "rows.xml"), """
                <window class="LockWindow"><list role="Items"><row role="Even" src="even"/></list>
                  <view role="Self"><text role="Count"/></view></window>
                """);
            using var log = new CapturedLog();
            // Each entry has a role, a place in the code and a scope. With "any", Ok is found even
            // in the file of a row. With "own", Count doesn't count as found, because it is inside
            // the nested view. Exit is nowhere.
            string[] rows = ["ButtonRole.Ok Rows.cs:1 any", "ButtonRole.Exit Rows.cs:2 any", "TextRole.Count Rows.cs:3 own"];
            // The folder serves as screens and as content, which is why the facts are in it. Only
            // LockWindow gets the made-up contract. The assertions about PopupAlertWindow,
            // RoundWindow and CardView depend on the real ones.
            var faults = new ScreenCheck(folder, folder) { ContractOf = name => name == "LockWindow" ? rows : ScreenContracts.Of(name) }.Run();
            Assert.Single(faults, fault => fault.StartsWith("rows.xml:1: nothing here has ButtonRole.Exit, which Rows.cs:2"));
            Assert.DoesNotContain(faults, fault => fault.Contains("Rows.cs:1"));
            // The third word of such a fault is the name of the control. If one of the correct
            // controls were reported too, its name would occur twice.
            Assert.Equal(
                ["slider", "toggle", "input", "dropdown"],
                faults.Where(static fault => fault.StartsWith("same.xml:") && fault.Contains("never shows its value"))
                    .Select(static fault => fault.Split(' ')[2]));
            Assert.Single(faults, fault => fault.StartsWith("rows.xml:1: nothing here has TextRole.Count"));
            Assert.Single(faults, fault => fault.StartsWith("long.xml: \"Incomprehensibilities everywhere\" doesn't fit its box") && fault.EndsWith("in ru"));
            Assert.Single(faults, fault => fault.StartsWith("tiny.xml: \"1/2\" has letters of 9.6 pixels") && fault.EndsWith("in ru"));
            Assert.DoesNotContain(faults, fault => fault.StartsWith("tiny.xml: \"2/2\""));
            Assert.Single(faults, fault => fault.StartsWith("long.xml:1: \"Incomprehensibilities everywhere\" is the same in every language"));
            Assert.DoesNotContain(faults, fault => fault.StartsWith("round.xml:1: \"Round 1\""));
            Assert.Single(faults, fault => fault.StartsWith("blank.xml:2: in badge.xml:1: this text is always empty"));
            Assert.Single(faults, fault => fault.Contains("always empty"));
            Assert.Contains(faults, fault => fault.Contains("bad.xml:2: <item> can't hold <pannel>"));
            Assert.Contains(faults, fault => fault.StartsWith("alert.xml:1: nothing here has ButtonRole.Ok, which PopupAlertWindow.cs:"));
            Assert.Single(faults, fault => fault.StartsWith("shut.xml:1: PopupAlertWindow never listens to ButtonRole.Exit"));
            Assert.Single(faults, fault => fault.StartsWith("round.xml:1: no text here has the role Title and a phrase"));
            Assert.Single(faults, fault => fault.StartsWith("tile.xml:2: nothing here has StateRole.ShowLevel, which CardView.cs:"));
            Assert.Single(faults, fault => fault.Contains("InnerRefRole has no Pierce"));
            Assert.Single(faults, fault => fault.Contains("InnerRefRole has no Pearce"));
            Assert.Contains(faults, fault => fault.Contains("uses.xml:2: in piece.xml:1: \"botom 0 5\" begins with none of"));
            Assert.Single(faults, fault => fault.Contains("There is no picture") && fault.Contains("picture.xml:1"));
            Assert.Single(faults, fault => fault.Contains("late.xml:2: the clip lasts 0.3 s"));
            Assert.Single(faults, fault => fault.Contains("typo.xml:1: <window> has no localise"));
            Assert.Single(faults, fault => fault.Contains("row.xml:1: there is no file nowhere.xml"));
            Assert.Contains(faults, fault => fault.Contains("parts.xml:1: PopIn has no authored field Ofset"));
            Assert.Single(faults, fault => fault.Contains("there is no sound"));
            Assert.DoesNotContain(faults, fault => fault.Contains("state.xml"));
            // The fault about Fight becomes a fixed pair, and any other is cut down to what
            // follows its last colon, here "Hom". The order counts: the missing button comes
            // before the missing screen.
            Assert.Equal(
                [("Home", "Fight"), ("Hom", "")],
                faults.Where(static fault => fault.StartsWith("The tutorial's \"home_ok\" names what no screen has: "))
                    .Select(static fault => fault.Contains("Fight") ? ("Home", "Fight") : (fault.Split(": ")[^1], "")));
            Assert.Contains("BaseScreenInstaller.xml:1: the base scene must build its screens ahead: without lazy", faults);
            Assert.Contains("BaseScreenInstaller.xml:1: Deck needs preload=\"true\"", faults);
            Assert.Single(faults, "BaseScreenInstaller.xml:1: no window: src must name its files");
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void The_check_looks_for_the_property_of_a_clip_on_the_element_that_the_clip_changes()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            // Ends with the closing tag, so each file below only opens its clip and then inserts
            // this text.
            const string clip = "<color keys='0:1,1,1,1'/></clip>";
            File.WriteAllText(Path.Combine(folder, "style.xml"), "<style/>");
            File.WriteAllText(Path.Combine(folder, "on.xml"), $"<item size='9 9'><panel id='box' color='#ffffff'/><clip name='c' on='box'>{clip}</item>");
            // Without "on", a clip changes the element that contains it, here the panel.
            File.WriteAllText(Path.Combine(folder, "inside.xml"), $"<item size='9 9'><panel color='#ffffff'><clip name='c'>{clip}</panel></item>");
            // The color is on the item, but the clip changes the box, so a check that looked only
            // at the parent would miss this.
            File.WriteAllText(Path.Combine(folder, "wrong.xml"), $"<item size='9 9' color='#ffffff'><panel id='box'/><clip name='c' on='box'>{clip}</item>");
            using var log = new CapturedLog();
            // Compares the whole list, so the first two files must be free of every kind of fault.
            // This text begins with "#ui# ", not with the file's name.
            Assert.Equal(["#ui# wrong.xml:1: \"box\" has no color to change"], new ScreenCheck(folder, folder).Run());
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }

    [Fact]
    public void The_schema_for_editors_is_up_to_date_and_accepts_all_screens()
    {
        var folder = AssetFolder.Path("screens");
        // The comparison is exact, down to spaces and line ends. A change to what SchemaWriter
        // writes therefore needs a newly written file.
        Assert.True(
            SchemaWriter.Write() == File.ReadAllText(Path.Combine(folder, "screens.xsd")),
            "Write it anew: dotnet run --project src/Ui.Tool -- ui schema assets/screens/screens.xsd");
        var settings = new XmlReaderSettings { ValidationType = ValidationType.Schema };
        settings.Schemas.Add(null, Path.Combine(folder, "screens.xsd"));
        var problems = new List<string>();
        foreach (var file in Directory.EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories))
        {
            // The handler is added and removed for each file, because it puts the file's name into
            // its messages. If it stayed, faults in later files would be noted under earlier names
            // too. Having a handler also lets reading go on after a fault instead of throwing.
            settings.ValidationEventHandler += Note;
            using (var reader = XmlReader.Create(file, settings))
            {
                // The reader validates while it reads, so the empty loop does the work.
                while (reader.Read())
                {
                }
            }

            settings.ValidationEventHandler -= Note;

            void Note(object? sender, ValidationEventArgs fault) => problems.Add($"{file}:{fault.Exception.LineNumber}: {fault.Message}");
        }

        Assert.Empty(problems);
    }

    /// <summary>
    /// New roles and screens get their numbers from their names. Within an enumeration, no number may occur twice.
    /// </summary>
    [Fact]
    public void The_numbers_of_roles_and_screens_follow_from_their_names_and_are_unique()
    {
        // Fixed results reveal a change to the hash, which would give new numbers to the names
        // that rely on it.
        Assert.Equal(371857150, StableName.Hash(""));
        Assert.Equal(-696914899, StableName.Hash("Chest"));
        // A new enumeration of roles is only tested once it is added here.
        Type[] kinds =
        [
            typeof(ScreenType), typeof(ButtonRole), typeof(TextRole), typeof(ImageRole), typeof(StateRole), typeof(ContainerRole),
            typeof(InnerRefRole), typeof(ObjectRole), typeof(ColorRole), typeof(ScrollerItemRole), typeof(ToggleRole), typeof(SliderRole),
            typeof(DropdownRole), typeof(ScrollerRole), typeof(AnimatorRole), typeof(VideoPlayerRole), typeof(TextInputRole),
        ];

        // Two names with the same number would give two names but only one distinct value.
        Assert.All(kinds, kind => Assert.Equal(Enum.GetNames(kind).Length, Enum.GetValues(kind).Cast<object>().Distinct().Count()));
    }
}
