using System.Net.Sockets;
using System.Text.Json.Nodes;
using Kesh.Client.App.Login;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Core.Events;
using Kesh.Engine.Input;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// Tests how a player moves their account from one machine to another with a sign-in code. There are two machines, each
/// with its own files and its own player, and one server.
/// </summary>
public sealed class AccountTests : GameFixture
{
    public AccountTests() => Machine = "first";

    private string Button => Window.GetWindow(ScreenType.Settings)!.GetInnerRef(InnerRefRole.Brennic)!.LastState switch
    {
        StateRole.Opened => "sign in",
        StateRole.Closed => "log out",
        var state => $"{state}",
    };

    [Fact]
    public void A_code_links_a_second_machine_and_each_choice_of_an_account_does_what_it_says()
    {
        PlayAt("first");
        var (first, name, since, code) = (User.Id.Value, User.Nick.Value, User.RegisterTime.Value, TakeNewCode());
        Assert.Equal("log out", Button);

        PlayAt("second");
        var second = User.Id.Value;
        Assert.NotEqual(first, second);

        // An empty field keeps the focus, and a mistyped code is refused. The correct code belongs to the first player,
        // so the game asks which account to keep, and describes both. Closing this window changes nothing.
        OpenSignIn();
        TypeCode("");
        TypeCode(code[1..]);
        var window = WaitFor(ScreenType.PhoneSignIn);
        Until(() => window.GetText(TextRole.Info)!.Text.Node.IsActive, "the complaint");
        (User.Rating.Value, User.RegisterTime.Value) = (1250, new DateTime(2026, 3, 9, 0, 0, 0, DateTimeKind.Utc));
        TypeCode(code.ToLowerInvariant().Replace('-', ' '));
        var choice = WaitFor(ScreenType.AccountSelect);
        Assert.Equal($"{name}, 1, 0, {since:dd'.'MM'.'yy}", Describe(InnerRefRole.Left));
        Assert.Equal($"{User.Nick.Value}, 1, 1,250, 09.03.26", Describe(InnerRefRole.Right));
        Press(ScreenType.AccountSelect, ButtonRole.Exit);
        WaitFor(ScreenType.Settings);
        Assert.Equal("sign in", Button);

        // The second player keeps their own account, and the code now leads to it. The first player's account stays on
        // the first machine, but has no code any more.
        SignIn(code);
        Choose(ButtonRole.Right);
        Until(() => Get<SocialController>().IsLinked(SocialNets.Brennic), "the link");
        Assert.Equal(second, User.Id.Value);
        PlayAt("first");
        Assert.Equal(first, User.Id.Value);
        OpenSettings();
        Assert.Equal("sign in", Button);

        // On the first machine, the player now chooses the second player's account.
        SignIn(code);

        // News for the first player must not be shown to the second.
        User.LostBattle = new LostBattle(7, IsCoop: false);
        Choose(ButtonRole.Left, "PopupMerge_Description_forever");
        Until(() => User.Id.Value == second, "the other player");
        WaitFor(ScreenType.Home);
        Assert.Null(User.LostBattle);
        foreach (var machine in new[] { "second", "first" })
        {
            PlayAt(machine);
            Assert.Equal(second, User.Id.Value);
            OpenSettings();
            Assert.Equal("log out", Button);
        }

        // A player who has lost the code can get a new one. The second machine knows only the old code. It keeps the
        // account, but is signed out.
        LogOut();
        Assert.Equal("sign in", Button);
        Assert.NotEqual(code, TakeNewCode());
        PlayAt("second");
        Assert.Equal(second, User.Id.Value);
        OpenSettings();
        Assert.Equal("sign in", Button);
        Assert.Empty(Errors);
        Assert.DoesNotContain(Log, line => line.Contains(code));

        string Describe(InnerRefRole player) => string.Join(", ", ((TextRole[])[TextRole.Name, TextRole.Level, TextRole.Rating, TextRole.Time])
            .Select(role => choice.GetInnerRef(player)!.GetText(role)!.Value));
    }

    [Fact]
    public void A_player_who_has_logged_out_is_warned_if_no_code_leads_back_to_their_account()
    {
        PlayAt("first");
        var (other, theirs) = (Get<Auth>().OpenUdid, TakeNewCode());
        PlayAt("second");
        var (me, own) = (User.Id.Value, TakeNewCode());
        LogOut();

        // The player's own code still leads to their account. They can switch to another account and return later, so
        // the warning is mild.
        SignIn(theirs);
        Press(ScreenType.AccountSelect, ButtonRole.Left);
        var question = WaitFor(ScreenType.PopupTwoOptions);
        Assert.Contains(question.Refs.Texts, text => text.Text.Node.IsActive && User.Storage.IsPhrase("PopupMerge_Description", text.Value));
        Press(ScreenType.PopupTwoOptions, ButtonRole.Left);
        Press(ScreenType.AccountSelect, ButtonRole.Exit);
        OpenSignIn();
        TypeCode(own);
        Until(() => Get<SocialController>().IsLinked(SocialNets.Brennic), "the link");
        LogOut();

        // Another player takes over the code while this game is running. If this player now switched to another
        // account, they couldn't return to their own.
        AskServer("Auth:connectSocnet", other, new JsonObject
        {
            ["socnet"] = "bn", ["relocate"] = 1, ["request"] = new JsonObject { ["access_token"] = own },
        });
        SignIn(own);
        Assert.Equal(me, User.Id.Value);
        Press(ScreenType.AccountSelect, ButtonRole.Left);
        question = WaitFor(ScreenType.PopupTwoOptions);
        Assert.Contains(question.Refs.Texts, text => text.Text.Node.IsActive && User.Storage.IsPhrase("PopupMerge_Description_forever", text.Value));
        Assert.Empty(Errors);
    }

    [Fact]
    public void A_new_code_already_works_if_the_player_closes_the_game_while_it_is_shown()
    {
        PlayAt("first");
        var first = User.Id.Value;
        var code = ShowNewCode();
        StepSeconds(1);
        Assert.Equal(ScreenType.PhoneSignIn, Project.AppContext.TopScreen.Value);

        PlayAt("second");
        SignIn(code);
        Choose(ButtonRole.Left);
        Until(() => User.Id.Value == first, "the first player");
        Assert.Empty(Errors);
    }

    [Fact]
    public void Signing_in_without_a_server_fails_with_a_message_and_doesnt_hang()
    {
        PlayAt("first");
        OpenSettings();
        OpenSignIn();
        KillServer();
        Press(ScreenType.PhoneSignIn, ButtonRole.New);
        var window = WaitFor(ScreenType.PhoneSignIn);
        Until(() => window.GetText(TextRole.Info)!.Text.Node.IsActive, "the complaint");
        StartServer();

        // The server dies after it has created the new code, but before it has linked the code to the account. The
        // window closes, so that the player doesn't keep a code that leads to nobody.
        Press(ScreenType.PhoneSignIn, ButtonRole.New);
        Until(() => window.LastState == StateRole.New, "the code");
        KillServer();
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Assert.False(ScreenType.PhoneSignIn.IsOpened());
        Assert.False(ScreenType.Waiting.IsOpened());
        WaitFor(ScreenType.Settings);
        Assert.Equal("sign in", Button);
    }

    [Fact]
    public void A_player_stays_signed_in_if_the_game_learns_of_the_switched_account_only_at_its_next_login()
    {
        PlayAt("first");
        var (first, code) = (User.Id.Value, TakeNewCode());
        PlayAt("second");
        SignIn(code);

        // The server switches the device to the first player, but its answer is lost.
        AskServer("Auth:relocate", Get<Auth>().OpenUdid, new JsonObject
        {
            ["socnet"] = "bn", ["uid"] = first, ["request"] = new JsonObject { ["access_token"] = code },
        });
        KillServer();
        Choose(ButtonRole.Left);
        WaitFor(ScreenType.PopupAlert);

        // The game logs in again while the error message is still open. It learns of the switch and reloads.
        StartServer();
        Streams.Raise(SyncEvent.Reconnect);
        Until(() => User.Id.Value == first, "the other player");
        WaitFor(ScreenType.Home);
        OpenSettings();
        Assert.Equal("log out", Button);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_game_whose_player_logs_in_elsewhere_reconnects_only_when_asked_to(bool isAsleep)
    {
        PlayAt("first");
        if (isAsleep)
        {
            Get<EsrvManager>().Disconnect();
        }

        using var other = LogInElsewhere();
        if (isAsleep)
        {
            // The game wakes up and reconnects with the key of its old session, although the player has logged in
            // elsewhere.
            Get<EsrvManager>().Reconnect(Get<SessionManager>().Session!);
        }

        WaitFor(ScreenType.PopupAlert);
        var logins = CountLogins();
        StepSeconds(60);
        Assert.Equal((logins, ScreenType.PopupAlert), (CountLogins(), Project.AppContext.TopScreen.Value));
        Assert.False(ScreenType.PopupNetworkError.IsOpened());

        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Until(() => CountLogins() > logins, "the new login");
        WaitFor(ScreenType.Home);
        StepSeconds(5);
        Assert.False(ScreenType.PopupAlert.IsOpened());

        int CountLogins() => Log.Count(static line => line.StartsWith("MakeRequest", StringComparison.Ordinal));
    }

    /// <summary>
    /// The player changes the deck in a game that has lost its connection, and then again in another game. When the
    /// first game connects again, its older deck must not replace the newer one.
    /// </summary>
    [Theory]
    [InlineData("tries again")]
    [InlineData("tries again after a restart of the server")]
    [InlineData("reloads")]
    public void A_tap_on_a_lost_connection_is_forgotten_if_the_player_has_continued_elsewhere(string how)
    {
        PlayAt("first");
        var deck = Deck();
        Get<EsrvManager>().Disconnect();
        new SetUserDeckCommand(0, [.. deck.Reverse()]).Send();
        Streams.Raise(UiEvent.NetworkError);
        WaitFor(ScreenType.PopupNetworkError);
        using var other = LogInElsewhere();
        if (how == "reloads")
        {
            Streams.Raise(SyncEvent.ReloadApp);
            Until(static () => !ScreenType.Home.IsOpened(), "the reload");
        }
        else
        {
            if (how != "tries again")
            {
                KillServer();
                StartServer();
            }

            TryAgain();
            Press(ScreenType.PopupAlert, ButtonRole.Ok);
            Until(static () => !ScreenType.Home.IsOpened(), "the reload");
        }

        WaitFor(ScreenType.Home);
        StepSeconds(5);
        Assert.False(ScreenType.Waiting.IsOpened());
        PlayAt("first");
        Assert.Equal(deck, Deck());

        int[] Deck() => [.. User.Decks[0].Cards.Select(static card => card.CardId)];
    }

    private void OpenSignIn()
    {
        if (!ScreenType.Settings.IsOpened())
        {
            OpenSettings();
        }

        PressAccount();
        WaitFor(ScreenType.PhoneSignIn);
    }

    private void PressAccount()
    {
        var row = WaitFor(ScreenType.Settings).GetInnerRef(InnerRefRole.Brennic)!;
        StepSeconds(0.5f);
        Click(row.GetButton(ButtonRole.Social)!, ButtonRole.Social);
    }

    private void LogOut()
    {
        PressAccount();
        Press(ScreenType.PopupTwoOptions, ButtonRole.Left);
        WaitFor(ScreenType.Settings);
    }

    private string TakeNewCode()
    {
        var before = Get<SocialController>().GetSessionSocialId(SocialNets.Brennic);
        var code = ShowNewCode();
        Until(() => Get<SocialController>().GetSessionSocialId(SocialNets.Brennic) != before, "the link");
        Press(ScreenType.PhoneSignIn, ButtonRole.Copy);
        Assert.Equal(code, Stage.Clipboard.Text);
        Press(ScreenType.PhoneSignIn, ButtonRole.Exit);
        WaitFor(ScreenType.Settings);
        return code;
    }

    /// <summary>Asks for a new code and returns it, while its window is still open.</summary>
    private string ShowNewCode()
    {
        OpenSignIn();
        Press(ScreenType.PhoneSignIn, ButtonRole.New);
        var window = WaitFor(ScreenType.PhoneSignIn);
        Until(() => window.LastState == StateRole.New, "the code");
        return window.GetText(TextRole.Value)!.Value;
    }

    private void SignIn(string code)
    {
        OpenSignIn();
        TypeCode(code);
        WaitFor(ScreenType.AccountSelect);
    }

    private void TypeCode(string code)
    {
        var window = WaitFor(ScreenType.PhoneSignIn);
        if (window.LastState != StateRole.EnterCode)
        {
            Press(ScreenType.PhoneSignIn, ButtonRole.Enter);
        }

        var input = window.GetTextInput(TextInputRole.Code)!.InputField;
        Assert.True(input.IsFocused);
        input.Text = code;
        Strike(Key.Enter);
    }

    private void Choose(ButtonRole player, string? warning = null)
    {
        Press(ScreenType.AccountSelect, player);
        var question = WaitFor(ScreenType.PopupTwoOptions);
        Assert.Contains(question.Refs.Texts, text => text.Text.Node.IsActive && (warning == null || User.Storage.IsPhrase(warning, text.Value)));
        Press(ScreenType.PopupTwoOptions, ButtonRole.Right);
    }

    /// <summary>Logs in with the same account from another game, which takes over the player's session.</summary>
    private TcpClient LogInElsewhere()
    {
        var device = Get<Auth>().OpenUdid;
        var session = Session.FromJson(AskServer(LoginRequest.Login, device, []));
        Assert.Equal(User.Id.Value, session.Uid);
        var connection = new TcpClient(session.Esrv!.Host!, (int)session.Esrv.Port);
        connection.GetStream().Write(Frame.Build(new AuthCommand(session, new ClientIdentity(device, "", "1.0.1", "android"), false).ToAmf()));
        Assert.NotEqual(-1, connection.GetStream().ReadByte());
        return connection;
    }

    /// <summary>Sends a request to the server as another game would.</summary>
    private string AskServer(string action, string device, JsonObject data)
    {
        using var http = Request.CreateClient();
        var body = new JsonObject { ["auth"] = new JsonObject { ["mob"] = new JsonObject { ["device_id"] = device } }, ["data"] = data };
        var answer = new Request(http).SendRequest(
            $"{Server!.AuthUrl}?format=json&action={action}", body.ToJsonString(), TimeSpan.FromMinutes(1));
        Until(() => answer.IsCompleted, "the answer to another machine");
        return answer.Result;
    }
}
