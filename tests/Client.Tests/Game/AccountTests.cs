using System.Net.Sockets;
using System.Text.Json.Nodes;
using Kesh.Client.App.Login;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Login;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Net.Commands;
using Kesh.Net.Connection;
using Kesh.Net.Frames;
using Kesh.Net.Http;
using Kesh.Net.Login;

namespace Kesh.Client.Tests.Game;

/// <summary>One's own account on another machine: two games with files of their own, one server.</summary>
public sealed class AccountTests : GameFixture
{
    private string _machine = "first";

    private string Button => Window.GetWindow(ScreenType.Settings)!.GetInnerRef(InnerRefRole.Brennic)!.LastState switch
    {
        StateRole.Opened => "sign in",
        StateRole.Closed => "log out",
        var state => $"{state}",
    };

    [Fact]
    public void A_code_leads_from_one_machine_to_another_and_each_choice_does_what_it_says()
    {
        PlayAt("first");
        var (first, code) = (User.Id.Value, TakeNewCode());
        Assert.Equal("log out", Button);

        PlayAt("second");
        var second = User.Id.Value;
        Assert.NotEqual(first, second);

        // A mistyped one is known nowhere. The right one is another's: skipped, all stays as it was.
        OpenSignIn();
        TypeCode(code[1..]);
        var window = WaitFor(ScreenType.PhoneSignIn);
        Until(() => window.GetText(TextRole.Info)!.Text.Node.IsActive, "the complaint");
        TypeCode(code.ToLowerInvariant().Replace('-', ' '));
        Press(ScreenType.AccountSelect, ButtonRole.Exit);
        WaitFor(ScreenType.Settings);
        Assert.Equal("sign in", Button);

        // It stays with this player: the other keeps his machine, and has no code any more.
        SignIn(code);
        Choose(ButtonRole.Right);
        Until(() => Get<SocialController>().IsLinked(SocialNets.Brennic), "the link");
        Assert.Equal(second, User.Id.Value);
        PlayAt("first");
        Assert.Equal(first, User.Id.Value);
        OpenSettings();
        Assert.Equal("sign in", Button);

        // Now this machine goes over to the other player, and stays there.
        SignIn(code);

        // What this one was yet to be told is no news for the other.
        User.LostDuelCost = 7;
        Choose(ButtonRole.Left, "no way back");
        Until(() => User.Id.Value == second, "the other player");
        WaitFor(ScreenType.Home);
        Assert.Null(User.LostDuelCost);
        foreach (var machine in new[] { "second", "first" })
        {
            PlayAt(machine);
            Assert.Equal(second, User.Id.Value);
            OpenSettings();
            Assert.Equal("log out", Button);
        }

        // Who has lost his code takes a new one; the machine that knows the old one is signed in no longer.
        LogOut();
        Assert.Equal("sign in", Button);
        Assert.NotEqual(code, TakeNewCode());
        PlayAt("second");
        Assert.Equal(second, User.Id.Value);
        OpenSettings();
        Assert.Equal("sign in", Button);
        Assert.Empty(Errors);
        Assert.DoesNotContain(Log, line => line.Contains(code));
    }

    [Fact]
    public void Who_has_logged_out_is_told_what_the_codes_lead_to_now()
    {
        PlayAt("first");
        var (other, theirs) = (Get<Auth>().OpenUdid, TakeNewCode());
        PlayAt("second");
        var (me, own) = (User.Id.Value, TakeNewCode());
        LogOut();

        // His own code still leads to him, so he may go over and come back.
        SignIn(theirs);
        Press(ScreenType.AccountSelect, ButtonRole.Left);
        var question = WaitFor(ScreenType.PopupTwoOptions);
        Assert.Contains(question.Refs.Texts, text => text.Text.Node.IsActive && text.Value.Contains("return with their code"));
        Press(ScreenType.PopupTwoOptions, ButtonRole.Left);
        Press(ScreenType.AccountSelect, ButtonRole.Exit);
        OpenSignIn();
        TypeCode(own);
        Until(() => Get<SocialController>().IsLinked(SocialNets.Brennic), "the link");
        LogOut();

        // Somebody else takes it while this game runs on.
        AskServer("Auth:connectSocnet", other, new JsonObject
        {
            ["socnet"] = "bn", ["relocate"] = 1, ["request"] = new JsonObject { ["access_token"] = own },
        });
        SignIn(own);
        Assert.Equal(me, User.Id.Value);
        Press(ScreenType.AccountSelect, ButtonRole.Left);
        question = WaitFor(ScreenType.PopupTwoOptions);
        Assert.Contains(question.Refs.Texts, text => text.Text.Node.IsActive && text.Value.Contains("no way back"));
        Assert.Empty(Errors);
    }

    [Fact]
    public void Without_a_server_nobody_is_signed_in_and_nothing_hangs()
    {
        PlayAt("first");
        OpenSettings();
        OpenSignIn();
        KillServer();
        Press(ScreenType.PhoneSignIn, ButtonRole.New);
        var window = WaitFor(ScreenType.PhoneSignIn);
        Until(() => window.GetText(TextRole.Info)!.Text.Node.IsActive, "the complaint");
        StartServer();
        Press(ScreenType.PhoneSignIn, ButtonRole.New);
        Until(() => window.LastState == StateRole.New, "the code");

        // It dies between the code and the link.
        KillServer();
        Press(ScreenType.PhoneSignIn, ButtonRole.Ok);
        Press(ScreenType.PopupAlert, ButtonRole.Ok);
        Assert.False(ScreenType.Waiting.IsOpened());
        WaitFor(ScreenType.Settings);
        Assert.Equal("sign in", Button);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Who_goes_on_elsewhere_is_left_alone_until_this_game_is_asked_for_again(bool isAsleep)
    {
        PlayAt("first");
        if (isAsleep)
        {
            Get<EsrvManager>().Disconnect();
        }

        using var other = LogInElsewhere();
        if (isAsleep)
        {
            // With the key that it had.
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

    protected override GameOptions ChangeGame(GameOptions options) =>
        options with { DataFolder = Directory.CreateDirectory(Path.Combine(Folder, _machine)).FullName };

    private void PlayAt(string machine)
    {
        EndGame();
        _machine = machine;
        StartAtHome();
    }

    private void OpenSettings()
    {
        Press(ScreenType.Home, ButtonRole.Menu);
        Press(ScreenType.Home, ButtonRole.Settings);
        WaitFor(ScreenType.Settings);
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
        OpenSignIn();
        var before = Get<SocialController>().GetSessionSocialId(SocialNets.Brennic);
        Press(ScreenType.PhoneSignIn, ButtonRole.New);
        var window = WaitFor(ScreenType.PhoneSignIn);
        Until(() => window.LastState == StateRole.New, "the code");
        Press(ScreenType.PhoneSignIn, ButtonRole.Copy);

        // Who has seen his code has it, though he leaves by the cross.
        Press(ScreenType.PhoneSignIn, ButtonRole.Exit);
        Until(() => Get<SocialController>().GetSessionSocialId(SocialNets.Brennic) != before, "the link");
        WaitFor(ScreenType.Settings);
        return Stage.Clipboard.Text;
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

        window.GetTextInput(TextInputRole.Code)!.InputField.Text = code;
        Press(ScreenType.PhoneSignIn, ButtonRole.Accept);
    }

    private void Choose(ButtonRole player, string warning = "")
    {
        Press(ScreenType.AccountSelect, player);
        var question = WaitFor(ScreenType.PopupTwoOptions);
        Assert.Contains(question.Refs.Texts, text => text.Text.Node.IsActive && text.Value.Contains(warning));
        Press(ScreenType.PopupTwoOptions, ButtonRole.Right);
    }

    /// <summary>As a game does that has just been started, for the same player.</summary>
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

    /// <summary>From outside this game.</summary>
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
