using Kesh.Client.Platform.Tolv;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Events;
using Kesh.Server;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Two players have their own games and files, but share one server. The second player sees the first player's name on
/// the leaderboard until the first player's account is deleted.
/// </summary>
public sealed class NeighbourTests : GameFixture
{
    public NeighbourTests() => Machine = "first";

    private StateRole DeletionState => WaitFor(ScreenType.Settings).GetInnerRef(InnerRefRole.DeleteAccountBlock)!.LastState;

    [Fact]
    public void Other_players_see_a_players_new_name_until_the_account_is_deleted()
    {
        ChangeContent("all/settings.amf", static settings => settings["accountDeletionTime"] = 14 * 86400);
        PlayAt("first");
        var rating = User.Storage.GetTopRating();
        RunCommands($"set_rating {rating}");
        Until(() => User.Rating.Value == rating, "the rating");
        Rename("Anna [b]");

        PlayAt("second");
        var second = User.Id.Value;
        OpenBest();
        var row = FindRow("Anna [b]")!;
        StepSeconds(0.5f);
        Click(row.GetButton(ButtonRole.Select)!, ButtonRole.Select);
        Assert.Equal("Anna [b]", WaitFor(ScreenType.UserProfile).GetText(TextRole.Name)!.Value);

        // The player opens the question about deleting the account and goes back. The account stays as it is.
        PlayAt("first");
        OpenSettings();
        Press(ScreenType.Settings, ButtonRole.DeleteAccount);
        Assert.Contains("14", WaitFor(ScreenType.PopupDeleteAccount).GetText(TextRole.Description)!.Value);
        Press(ScreenType.PopupDeleteAccount, ButtonRole.Back);
        Assert.Equal(StateRole.DeleteAccount, DeletionState);
        AskToBeDeleted();

        // The player cancels the deletion, but the server can't be reached. The deletion continues, and the settings
        // must still show this.
        KillServer();
        Press(ScreenType.Settings, ButtonRole.CancelAccountDeletion);
        Press(ScreenType.PopupCancelAccountDeletion, ButtonRole.CancelAccountDeletion);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Assert.Equal(StateRole.CancelAccountDeletion, DeletionState);
        EndGame();
        Errors.Clear();
        StartServer();
        PlayAt("first");
        OpenSettings();
        Assert.Equal(StateRole.CancelAccountDeletion, DeletionState);
        Press(ScreenType.Settings, ButtonRole.CancelAccountDeletion);
        Press(ScreenType.PopupCancelAccountDeletion, ButtonRole.CancelAccountDeletion);
        Until(() => DeletionState == StateRole.DeleteAccount, "the end of the deletion");
        Until(() => !ScreenType.Waiting.IsOpened(), "the answer");

        // The time to cancel the deletion ends while the window that asks about it is still open.
        AskToBeDeleted();
        Press(ScreenType.Settings, ButtonRole.CancelAccountDeletion);
        WaitFor(ScreenType.PopupCancelAccountDeletion);
        Pass(TimeSpan.FromDays(14));
        Until(() => !ScreenType.PopupCancelAccountDeletion.IsOpened(), "the end of the player's time");
        Assert.Equal(StateRole.DeletionInProgress, DeletionState);

        // A day later, the server has removed all data of the account. The game is still running and gets a new player.
        KillServer();
        StartServer();
        KillServer();
        Clock.Advance(86400);
        StartServer();
        Streams.Raise(SyncEvent.Reconnect);
        Until(() => User.Id.Value > second, "the new player");
        WaitFor(ScreenType.Home);

        // The log may contain the error that the server has closed the connection. This error is expected here.
        Errors.RemoveAll(static error => error.Contains("The server closed the connection", StringComparison.Ordinal));
        Assert.NotEqual("Anna [b]", User.Nick.Value);
        var third = User.Id.Value;
        PlayAt("second");
        Assert.Equal(second, User.Id.Value);
        OpenBest();
        Assert.Null(FindRow("Anna [b]"));
        PlayAt("first");
        Assert.Equal(third, User.Id.Value);
        OpenSettings();
        Assert.Equal(StateRole.DeleteAccount, DeletionState);
        Assert.Empty(Errors);
    }

    /// <summary>After the change, the game reloads. This must work with any windows open.</summary>
    [Fact]
    public void The_language_can_be_changed_while_many_windows_are_open()
    {
        PlayAt("first");
        foreach (var language in (string[])["ru", "en"])
        {
            Press(ScreenType.Home, ButtonRole.Open);
            Press(ScreenType.UserProfile, ButtonRole.ChangeName);
            WaitFor(ScreenType.EditProfile);
            ScreenType.Leaders.Open();
            ScreenType.Settings.Open();
            ScreenType.PopupDeleteAccount.Open("14");
            ScreenType.LanguageSelection.Open();
            ChooseLanguage(language);
            Until(() => User.HasStorage && User.Storage.GetPhrase("Settings_title") == GetPhrase("Settings_title", language), "the other language");
            WaitFor(ScreenType.Home);
            OpenSettings();
            Assert.Equal(
                User.Storage.Languages.Values.Single(known => known.Language == language).Title,
                Window.GetWindow(ScreenType.Settings)!.GetText(TextRole.Lang)!.Value);
            Press(ScreenType.Settings, ButtonRole.Ok);
            WaitFor(ScreenType.Home);
        }

        Assert.Empty(Errors);
    }

    /// <summary>On a desktop, the game only calls itself Android, so players can delete their account there.</summary>
    [Fact]
    public void Only_a_real_Android_device_doesnt_offer_to_delete_the_account()
    {
        PlayAt("first");
        Assert.True(OffersDeletion());
        JavaBridge.Use(new RealPhone(JavaBridge.Current), Loop.Main);
        Assert.False(OffersDeletion());

        bool OffersDeletion()
        {
            OpenSettings();
            var isOffered = WaitFor(ScreenType.Settings).GetInnerRef(InnerRefRole.DeleteAccountBlock)!.Node.IsActive;
            Press(ScreenType.Settings, ButtonRole.Ok);
            WaitFor(ScreenType.Home);
            return isOffered;
        }
    }

    protected override ServerOptions ChangeServer(ServerOptions options) => options with { IsDev = true };

    private static ReferenceView? FindRow(string name) => Window.GetWindow(ScreenType.Leaders)!.GetScroller(ScrollerRole.Items)!.Scroller
        .ShownCells.Select(static cell => cell.Node.Get<ReferenceView>()!).FirstOrDefault(row => row.GetText(TextRole.Name)?.Value == name);

    private void Rename(string name)
    {
        Press(ScreenType.Home, ButtonRole.Open);
        Press(ScreenType.UserProfile, ButtonRole.ChangeName);
        Press(ScreenType.EditProfile, ButtonRole.ChangeName);
        WaitFor(ScreenType.EditProfile).GetTextInput(TextInputRole.Username)!.InputField.Text = name;
        Press(ScreenType.EditProfile, ButtonRole.Exit);
        Until(() => User.Nick.Value == name, "the new name");
        StepSeconds(1f);
    }

    private void OpenBest()
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, ButtonRole.Leaders);
        var list = WaitFor(ScreenType.Leaders).GetScroller(ScrollerRole.Items)!;
        Until(() => list.Data.Count > 0, "the list");
        StepSeconds(0.5f);
    }

    private void AskToBeDeleted()
    {
        Press(ScreenType.Settings, ButtonRole.DeleteAccount);
        Press(ScreenType.PopupDeleteAccount, ButtonRole.DeleteAccount);
        Until(() => DeletionState == StateRole.CancelAccountDeletion, "the deletion's beginning");

        // The window has already changed, but the game may still be exchanging messages with the server.
        Until(() => !ScreenType.Waiting.IsOpened(), "the answer");
        StepSeconds(0.2f);
        Until(() => !Game.IsAnswerDue, "the note");
    }

    /// <summary>A phone of its own, with the same services as the game's stand-in.</summary>
    private sealed class RealPhone(IJavaBridge services) : IJavaBridge
    {
        public IJavaObject CurrentActivity => services.CurrentActivity;

        public IJavaObject? GetStatic(string className, string field) => services.GetStatic(className, field);

        public int? GetStaticInt(string className, string field) => services.GetStaticInt(className, field);

        public object? CallStatic(string className, string method, params object?[] arguments) => services.CallStatic(className, method, arguments);

        public IJavaObject New(string className, params object?[] arguments) => services.New(className, arguments);
    }
}
