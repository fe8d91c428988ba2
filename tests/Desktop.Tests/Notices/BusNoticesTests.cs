/*
 * Runs BusNotices against a private message bus, with NoticeService playing the desktop's side in
 * a chosen mood. A test shows a notice, looks at what the service received, then clears it and
 * awaits the closed number, which is 7 since the service answers with nothing else. Timeouts run
 * on a clock the test controls. Where no service or bus answers, the error has to reach the caller
 * of Show.
 */
using Kesh.Desktop.Notices;
using Kesh.Engine.Tree;
using SkiaSharp;
using Tmds.DBus.Protocol;

namespace Kesh.Desktop.Tests.Notices;

/// <summary>Tests notifications at a real bus, with services that behave well or badly.</summary>
public sealed class BusNoticesTests : IDisposable
{
    /// <summary>
    /// Holds markup, an ampersand and a null character, which D-Bus doesn't allow in a string.
    /// </summary>
    private static readonly SystemNotice Letter = new("A <b>letter</b>", "From <i>Anna</i> & Co\0", "");

    /// <summary>
    /// Each test has its own bus, so the service's name is free at its start.
    /// </summary>
    private readonly BusDaemon _bus = BusDaemon.Start();
    private readonly TimersOnCall _clock = new();
    /// <summary>
    /// The callback is SetResult, which throws if a click is reported twice.
    /// </summary>
    private readonly TaskCompletionSource _clicked = new();

    public void Dispose() => _bus.Dispose();

    [Fact]
    public async Task The_player_sees_a_notice_with_its_picture_can_click_on_it_and_finds_it_gone_later()
    {
        using var service = await NoticeService.Start(_bus.Address, skills: ["actions", "body-markup"]);
        using var picture = new SKBitmap(new SKImageInfo(2, 1, SKColorType.Rgba8888, SKAlphaType.Premul));
        picture.SetPixel(1, 0, new SKColor(255, 0, 0, 128));
        var notices = Create();
        await notices.Show(Letter, picture);
        // The title goes out as it is; the text is escaped because the service claims markup. The
        // null character becomes a space.
        Assert.Equal((Letter.Title, "From &lt;i&gt;Anna&lt;/i&gt; &amp; Co "), (service.Title, service.Text));
        Assert.Equal("default", service.Actions[0]);
        var image = service.Hints["image-data"];
        // Width, height and bytes per row: 2 pixels of 4 bytes make 8.
        Assert.Equal((2, 1, 8), (image.GetItem(0).GetInt32(), image.GetItem(1).GetInt32(), image.GetItem(2).GetInt32()));
        // The bitmap stores red multiplied by its alpha, about 128. The notice needs the plain
        // colour, hence 255.
        Assert.Equal([0, 0, 0, 0, 255, 0, 0, 128], image.GetItem(6).GetArray<byte>());

        service.Click(7);
        await _clicked.Task;
        await notices.Clear();
        Assert.Equal(7u, await service.Closed);
    }

    [Fact]
    public async Task Texts_arrive_unchanged_at_a_service_that_knows_no_markup_and_no_clicks()
    {
        using var service = await NoticeService.Start(_bus.Address, skills: "body");
        await Create().Show(Letter, null);
        Assert.Equal("From <i>Anna</i> & Co ", service.Text);
        Assert.Empty(service.Actions);
    }

    [Fact]
    public async Task A_service_that_is_missing_or_refuses_a_notice_is_reported_and_may_show_the_next_one()
    {
        var notices = Create();
        // Nobody owns the service's name yet. The same object is used throughout, to show that a
        // failure doesn't spoil later notices.
        await Assert.ThrowsAnyAsync<DBusExceptionBase>(() => notices.Show(Letter, null));
        using (await NoticeService.Start(_bus.Address, NoticeService.Mood.Refusing))
        {
            await Assert.ThrowsAnyAsync<DBusExceptionBase>(() => notices.Show(Letter, null));
        }

        using var service = await NoticeService.Start(_bus.Address);
        await notices.Show(Letter, null);
        await notices.Clear();
        Assert.Equal(7u, await service.Closed);
    }

    [Fact]
    public async Task A_service_that_is_silent_is_given_up_and_its_late_notice_is_still_removed()
    {
        using var service = await NoticeService.Start(_bus.Address, NoticeService.Mood.Silent);
        var notices = Create();
        var showing = notices.Show(Letter, null);
        // Time may run out only after the request has arrived, or no late answer could follow.
        await service.Asked;
        await _clock.RunOut(showing);
        await Assert.ThrowsAsync<TimeoutException>(() => showing);

        // Clearing starts while the notice's number is still unknown. The late answer supplies it,
        // so awaiting comes after that.
        var clearing = notices.Clear();
        service.AnswerLate();
        await clearing;
        Assert.Equal(7u, await service.Closed);
    }

    [Fact]
    public async Task A_bus_that_has_gone_is_reported()
    {
        var notices = new BusNotices(static () => { }, _clock, "unix:path=/missing/bus");
        await Assert.ThrowsAnyAsync<DBusExceptionBase>(() => notices.Show(Letter, null));
        // With nothing shown, clearing must end without an error.
        await notices.Clear();
    }

    private BusNotices Create() => new(_clicked.SetResult, _clock, _bus.Address);
}
