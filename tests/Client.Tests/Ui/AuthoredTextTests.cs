/*
 * Puts the texts of the content, one after another, into the real screens that show them, and
 * collects what TextCheck finds. Places links a screen and a text role to a function that picks
 * the texts from a Storage, and the test goes through the whole table for each language. Faults
 * are gathered rather than asserted one by one, so a single run names all the texts that must be
 * shortened or given more room.
 */
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Tools;
using Kesh.Client.Ui.Views;
using Kesh.Content;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Server.Accounts;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

/// <summary>
/// Checks that texts from the content fit into their places in the smallest window. The tool that checks screens tries
/// only one example for each place.
/// </summary>
public sealed class AuthoredTextTests
{
    /// <summary>Width of the smallest window in which texts must be readable, in pixels.</summary>
    private const int Width = 360;

    /// <summary>
    /// Height of the same window, in pixels.
    /// </summary>
    private const int Height = 640;

    /// <summary>
    /// A screen and role may occur in more than one row: bank/cell shows daily offers as well as
    /// bank items, while the remaining offers go to offers/banner. The texts are functions of a
    /// Storage because the table is static and shared, whereas each language loads a storage of its
    /// own. The descriptions of adventure modifiers depend on the rank, so each rank gives a text
    /// to check.
    /// </summary>
    private static readonly (string Screen, TextRole Role, Func<Storage, IEnumerable<string>> Texts)[] Places =
    [
        ("quests/quest", TextRole.Title, static all => all.Quests.Values.Select(static quest => quest.Title)),
        ("quests/quest", TextRole.Description, static all => all.Quests.Values.Select(static quest => quest.Description)),
        ("battle/quest-progress", TextRole.Description, static all => all.Quests.Values.Select(static quest => quest.Description)),
        ("quests/stage", TextRole.Name, static all => all.Challenges.Values.SelectMany(static way => way.Stages).Select(static stage => stage.Title)),
        ("quests/task", TextRole.Description, static all =>
            all.Challenges.Values.SelectMany(static way => way.Stages)
                .SelectMany(static stage => stage.Tasks).Select(static task => task.Title)),
        ("adventure/task", TextRole.Description, static all => all.AdventureTasks.Values.Select(static task => task.Title)),
        ("adventure/map", TextRole.Title, static all => all.Items.Values.Select(static map => map.Title)),
        ("adventure/bonus", TextRole.Title, static all => all.AdventureModifiers.Values.Select(static rule => rule.Title)),
        ("adventure/bonus", TextRole.Description, static all =>
            all.AdventureModifiers.Values.SelectMany(static rule => rule.Ranks.Select((_, rank) => rule.GetDescription(rank)))),
        ("adventure/card", TextRole.Title, static all => all.Cards.Values.Select(static card => card.Title)),
        ("adventure/card", TextRole.Description, static all => all.Cards.Values.Select(static card => card.Description)),
        ("bank/card", TextRole.Name, static all => all.Cards.Values.Where(static card => card.ShowInDeck).Select(static card => card.Title)),
        ("bank/cell", TextRole.Title, static all => all.Offers.Values.Where(static offer => offer.TypeIsBankDaily).Select(static offer => offer.Title)),
        ("bank/cell", TextRole.Title, static all => all.MobileBankItems.Values.Select(static item => item.Title)),
        ("offers/banner", TextRole.Title, static all => all.Offers.Values.Where(static offer => !offer.TypeIsBankDaily).Select(static offer => offer.Title)),
        ("leagues/chest", TextRole.Title, static all => all.Lootboxes.Values.Select(static chest => chest.Title)),
        ("people/avatars", TextRole.Title, static all => all.Avatars.Values.Select(static avatar => avatar.Title)),
        ("people/avatars", TextRole.Description, static all => all.Avatars.Values.Select(static avatar => avatar.Description)),
        ("people/frames", TextRole.Description, static all => all.AvatarFrames.Values.Select(static frame => frame.Description)),
        ("mail/row", TextRole.MessageItemTitle, static all => all.Mailings.Values.Select(static letter => letter.Title)),
    ];

    [Theory]
    [InlineData("en")]
    [InlineData("ru")]
    public void The_texts_of_templates_fit_into_their_places_in_the_smallest_window(string language)
    {
        var content = Path.Combine(System.AppContext.BaseDirectory, "content");
        // The preview below gets the same folder and language, so the tested words and the screen
        // around them come from the same content.
        var storage = ServerContent.Load(content, language);
        using var log = new CapturedLog();
        // The stage is built on the loop and the preview on the stage. Using declarations are
        // disposed in reverse order, so each one goes before what it stands on.
        using var loop = new FrameLoop();
        using var stage = new Stage(loop, Width, Height);
        using var preview = new ScreenPreview(stage, new ScreenFiles(AssetFolder.Path("screens")), content, language);
        var faults = new List<string>();
        foreach (var (screen, role, texts) in Places)
        {
            // The screen is shown once for each row, and its text is then reused for all the
            // words. A screen or role that can't be found makes the test fail with an exception as
            // soon as the missing object is used.
            var text = preview.Show(screen)!.GetText(role)!;
            // Records may share a title or description, and equal words need only one check in a
            // place.
            foreach (var words in texts(storage).Distinct())
            {
                text.Text.Text = words;
                // Runs a frame in which no time passes, so that the new words are handled before
                // they are checked, while clips stay where they are.
                loop.Step(0);
                faults.AddRange(TextCheck.Find(text.Text.Node));
            }
        }

        // The faults become the message of the assertion, one to a line. The same fault may turn
        // up for several words or rows and is listed once.
        Assert.True(faults.Count == 0, string.Join("\n", faults.Distinct()));
    }
}
