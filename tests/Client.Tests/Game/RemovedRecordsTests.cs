/*
 * Starts the game with a content folder that was altered on disk and then reads the log. The first
 * test plays once to learn which records the user has, removes them while game and server are
 * down, and starts both again. ChangeServer points the server at OwnContent, the folder that both
 * tests edit.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Tests.Game.Online;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Core.Amf3;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests that a start logs no errors after authors have removed content. An error means that somebody has to do
/// something, but the game copes with this.
/// </summary>
public sealed class RemovedRecordsTests : GameFixture
{
    [Fact]
    public void A_start_logs_no_errors_after_records_that_the_player_uses_were_removed()
    {
        StartAtHome();
        // Gives the player an item first, so that there surely is an owned one whose record can be
        // removed.
        var item = Get<Storage>().Items.Keys.First();
        new SetItemsCommand((item, 1)).Send();
        Until(() => User.HasItem(item), "the item");
        (string Template, int Id)[] used =
        [
            ("items", item), ("emoji", User.EmojiDeck[0].Id), ("quests", User.Quests.Keys.First()),
            ("avatars", User.Avatar.Value!.Id), ("avatarFrames", User.AvatarFrame.Value!.Id),
        ];
        EndGame();
        KillServer();
        foreach (var (template, id) in used)
        {
            var folder = File.Exists(Path.Combine(OwnContent, "all", template + ".amf")) ? "all" : "en";
            // Finds the record by its id field but removes it by its key, so the two needn't be
            // equal.
            ChangedContent.Change(OwnContent, $"{folder}/{template}.amf", records =>
                records.Unset(records.Content.First(record => record.Value.GetInt("id") == id).Key));
        }

        StartServer();
        StartAtHome();
        // Proves that the removed item was missed. Without this, an empty error list could also
        // mean that the removal had no effect.
        Assert.Contains($"Item not found! ID: {item}", Log);
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_start_logs_no_errors_if_the_loading_screen_has_no_texts()
    {
        foreach (var file in Directory.EnumerateFiles(OwnContent, "loaderPhrasesSettings.amf", SearchOption.AllDirectories))
        {
            // The file stays readable but holds an array without entries.
            File.WriteAllBytes(file, Amf.NewArray().Encode());
        }

        StartAtHome();
        Assert.Empty(Errors);
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true, ContentFolder = OwnContent };
}
