/*
 * Drives one TolvManager against an in-process phone, with a FrameLoop that the tests step by
 * hand, so that each answer arrives in a chosen frame. The constructor installs the phone in the
 * JavaBridge before a test body runs, and Start goes through the manager's start-up until it has
 * the device information. The phone's and the game's settings are separate fields, so that a test
 * can wipe one store while the other survives.
 */
using Kesh.Client.Platform.Phone;
using Kesh.Client.Platform.Tolv;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;

namespace Kesh.Client.Tests.Platform;

/// <summary>
/// Tests how the game uses the publisher's services. They run on the simulated phone, which is part of the game.
/// </summary>
public sealed class TolvManagerTests : IDisposable
{
    private readonly FrameLoop _loop = new();
    private readonly PersistentSettings _phone = new();
    private readonly PersistentSettings _game = new();
    private readonly UserInfo _user = new(new ServerTime(TimeProvider.System), new PersistentSettings());
    private readonly TolvManager _tolv = new(DB.Load(DB.PackedFolder));

    public TolvManagerTests() => JavaBridge.Use(new InProcessPhone(_phone, _game, "AT", new PhoneShop(), TimeProvider.System), _loop.Main);

    public void Dispose()
    {
        _tolv.Dispose();
        _loop.Dispose();
    }

    [Fact]
    public void The_device_keeps_its_identifier_even_if_one_of_its_files_is_lost()
    {
        var first = Start();
        Assert.Equal("AT", first.Country);
        Assert.True(first.OpenUDID.Length >= 32);

        // One store is wiped at a time. The Start between the two wipes matters: it has to put the
        // identifier back into _game, which is the copy left once _phone is wiped too.
        _game.DeleteAll();
        Assert.Equal(first, Start());
        _phone.DeleteAll();
        Assert.Equal(first, Start());
    }

    [Fact]
    public void A_player_is_reported_once_when_their_id_is_known()
    {
        var reported = new List<int>();
        using var listening = Streams.Subscribe(SyncEvent.UserAuthorized, () => reported.Add(_user.Id.Value));
        Start();
        Assert.Empty(reported);
        Assert.Null(_tolv.GetCurrentUser());

        // Only the first of these three assignments adds a report. The second repeats the same
        // value, and -1 doesn't count as a known player: it neither reports nor replaces 1000 as
        // the current user.
        _user.Id.Value = 1000;
        _user.Id.Value = 1000;
        _user.Id.Value = -1;
        Assert.Equal("1000", _tolv.GetCurrentUser()!.UserId);
        Assert.Equal([1000], reported);

        // The game reloads. The same player must be reported once more, but not twice.
        Start();
        // Starting again has put the id back to 0, so setting 1000 below is a change once more and
        // gives the second report.
        Assert.Equal(0, _user.Id.Value);
        _user.Id.Value = 1000;
        Assert.Equal([1000, 1000], reported);
    }

    [Fact]
    public void The_answer_about_consent_comes_in_a_later_frame()
    {
        var consent = new Consent();
        TOLVGDPR.getInstance().Delegate = consent;
        TOLVCOPPA.getInstance().Parameters.DisableAccessForUnderagedUsers = true;
        TOLVCOPPA.getInstance().Parameters.SetCustomEmailEnterFilePath("custom_coppa_email.html");
        TOLVGDPR.getInstance().enableAutomaticCOPPAFlow("0", "");
        TOLVGDPR.getInstance().showDefaultAgreement("0");
        Assert.Null(consent.Answer);
        _loop.Step(0.1);
        Assert.False(consent.Answer);
    }

    private TolvDeviceInfo Start()
    {
        var starting = _tolv.InitTolv(_user);
        // At most ten frames are stepped, so a start that never completes fails the assertion
        // below instead of hanging the test. The result is read after that check and therefore
        // can't block.
        for (var i = 0; i < 10 && !starting.IsCompleted; i++)
        {
            _loop.Step(0.1);
        }

        Assert.True(starting.IsCompletedSuccessfully);
        return starting.Result;
    }

    private sealed class Consent : ITOLVGDPRDelegate
    {
        /// <summary>
        /// Null until the delegate is called, which keeps "no answer yet" apart from false, an
        /// answer without advertising.
        /// </summary>
        public bool? Answer { get; private set; }

        public void userHasAcceptedGDPR(bool withAdvertising) => Answer = withAdvertising;

        public void errorShowingAgreement() => Assert.Fail("There is nothing to go wrong");
    }
}
