/*
 * Damages the files of the game and its server between two runs, then checks that the next start
 * copes and still knows the same player or content. A first run creates the files, and they are
 * changed only after EndGame, or after KillServer for the server's own files, so that no running
 * process holds them or writes over the damage. Folder is shared by all runs of a test, so each
 * start finds what the previous one left behind.
 */
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;

namespace Kesh.Client.Tests.Game;

public sealed class DamagedFileTests : GameFixture
{
    /// <summary>
    /// ChangeGame passes this on with the game's options, so a test that needs another folder must
    /// set it before StartAtHome.
    /// </summary>
    private string _packaged = ContentFolder;

    [Theory]
    [InlineData("settings.json")]
    [InlineData("phone.json")]
    [InlineData("Storage/config_en.amf")]
    public void The_game_starts_with_a_damaged_file_and_knows_its_player(string file)
    {
        StartAtHome();
        var uid = Get<SessionManager>().Session!.Uid;
        EndGame();
        // The texts stand for an empty file, JSON that breaks off, NUL characters, valid JSON
        // without an object, and an object whose values are null. The rounds share one folder, so
        // each also proves that the file was usable again after the round before.
        foreach (var damage in (string[])["", "{\"a\": [", "\0\0\0\0", "null", "{\"deviceId\": null, \"UserInfoController.local\": null}"])
        {
            File.WriteAllText(Path.Combine(Folder, file), damage);
            StartAtHome();
            Assert.Equal(uid, Get<SessionManager>().Session!.Uid);
            EndGame();
        }
    }

    [Theory]
    [InlineData("settings.json")]
    [InlineData("phone.json")]
    [InlineData("Storage")]
    [InlineData("Storage/config_en.amf")]
    public void A_folder_in_place_of_a_file_and_a_file_in_place_of_a_folder_are_put_aside(string path)
    {
        StartAtHome();
        EndGame();
        path = Path.Combine(Folder, path);
        // What the first run left on the disk decides the direction: "Storage" is a folder and
        // becomes a file, the other paths become folders. The inner folder makes the new folder
        // non-empty, so a plain Directory.Delete without recursion would fail on it.
        if (Directory.Exists(path))
        {
            Directory.Delete(path, recursive: true);
            File.WriteAllText(path, "no folder");
        }
        else
        {
            File.Delete(path);
            Directory.CreateDirectory(Path.Combine(path, "no file"));
        }

        StartAtHome();
        // Exactly one entry may carry the suffix, whether it is a file or a folder. It is counted
        // before the second restart, which must then run without errors.
        Assert.Single(Directory.GetFileSystemEntries(Path.GetDirectoryName(path)!, $"{Path.GetFileName(path)}.damaged-*"));
        EndGame();
        StartAtHome();
        Assert.Empty(Errors);
    }

    [Fact]
    public void Folders_in_place_of_the_servers_files_are_put_aside()
    {
        StartAtHome();
        var uid = Get<SessionManager>().Session!.Uid;
        EndGame();
        KillServer();
        string[] files = ["server.db.lock", "server.db.address", "server.db.address.new", "server.db-wal", "server.db-shm"];
        foreach (var file in files)
        {
            // File.Delete does nothing if the file is missing, so this also works for names that
            // the stopped server didn't leave behind.
            File.Delete(Path.Combine(Folder, file));
            Directory.CreateDirectory(Path.Combine(Folder, file, "no file"));
        }

        StartServer();
        StartAtHome();
        Assert.Equal(uid, Get<SessionManager>().Session!.Uid);
        // The pattern fits all five names, so five folders mean that each of them was put aside
        // once.
        Assert.Equal(files.Length, Directory.GetDirectories(Folder, "server.db*.damaged-*").Length);
    }

    /// <summary>
    /// Only the first half of the file with the cards is left. If the game used it, the other cards would be missing.
    /// </summary>
    [Fact]
    public void A_damaged_download_is_fetched_again()
    {
        // With an empty folder for the content that comes with the game, everything must be downloaded.
        _packaged = Directory.CreateDirectory(Path.Combine(Folder, "packaged")).FullName;
        StartAtHome();
        var count = Get<Storage>().Cards.Count;
        EndGame();
        var file = Directory.GetFiles(Path.Combine(Folder, "Storage"), "cards.amf", SearchOption.AllDirectories).Single();
        var whole = File.ReadAllBytes(file);
        File.WriteAllBytes(file, whole[..(whole.Length / 2)]);
        StartAtHome();
        Assert.Equal(count, Get<Storage>().Cards.Count);
        Assert.Equal(whole, File.ReadAllBytes(file));
    }

    /// <summary>The player also gets a letter, which says from which day the data is.</summary>
    [Fact]
    public void Damaged_player_data_is_replaced_with_the_copy_from_the_last_start()
    {
        StartAtHome();
        var uid = Get<SessionManager>().Session!.Uid;
        new SetValueCommand("note", "kept").Send();
        HearAll();
        EndGame();
        KillServer();
        // This extra start makes a copy that already holds the note. The copy from the first start
        // would be older than the note.
        StartServer();
        KillServer();
        // Noted before the clock moves on by 86400 * 3 seconds, three days. The letter must name
        // this day and not the day of the repair.
        var day = Clock.GetLocalNow();
        Clock.Advance(86400 * 3);
        File.WriteAllText(Path.Combine(Folder, "server.db"), "no database");
        StartServer();
        StartAtHome();
        Assert.Equal("no database", File.ReadAllText(Assert.Single(Directory.GetFiles(Folder, "server.db.damaged-*"))));
        Assert.Equal((uid, "kept"), (Get<SessionManager>().Session!.Uid, User.KeyValue["note"]));
        ScreenType.MailMessage.Open(new MailMessageContext(User.MailBox.Single(static letter => letter.MailProtoId == (int)Letters.Restored)));
        Assert.Contains($"{day:dd.MM.yyyy}", WaitFor(ScreenType.MailMessage).GetText(TextRole.MessageBodyText)!.Value, StringComparison.Ordinal);
    }

    protected override GameOptions ChangeGame(GameOptions options) => options with { ContentFolder = _packaged };
}
