/*
 * The tests run SystemNotices against a fake notice system, which is the test class itself: it
 * writes down each call and holds every Show until _answer is completed. A test starts notices,
 * completes or fails _answer, and then checks the returned results and the order of calls.
 */
using Kesh.Desktop.Notices;
using Kesh.Engine.Tree;
using SkiaSharp;

namespace Kesh.Desktop.Tests.Notices;

/// <summary>Tests in which order the system gets notices, and what happens if it doesn't take them.</summary>
public sealed class SystemNoticesTests : INoticeSystem
{
    private readonly List<string> _calls = [];
    private readonly TaskCompletionSource _answer = new();

    int INoticeSystem.PictureSide => 16;

    [Fact]
    public async Task The_game_continues_while_the_system_is_slow_and_a_late_notice_is_removed_at_once()
    {
        var notices = new SystemNotices(Path.GetTempPath(), () => this);
        // Nothing has been shown yet, so this Clear never reaches the system; the expected list
        // begins with "first".
        notices.Clear();
        var showing = notices.Show(new SystemNotice("first", "", ""));
        notices.Clear();
        var next = notices.Show(new SystemNotice("second", "", ""));
        Assert.False(showing.IsCompleted);
        _answer.SetResult();
        Assert.True(await showing && await next);
        Assert.Equal(["first", "clear", "second"], _calls);
    }

    [Fact]
    public async Task The_game_learns_that_the_system_shows_no_notices()
    {
        using var missing = new SystemNotices("", static () => null);
        Assert.False(await missing.Show(new SystemNotice("", "", "")));

        // The exception comes out of the fake's Show, and the caller still gets false instead of a
        // throw.
        _answer.SetException(new TimeoutException());
        using var refusing = new SystemNotices("", () => this);
        Assert.False(await refusing.Show(new SystemNotice("", "", "")));
    }

    async Task INoticeSystem.Show(SystemNotice notice, SKBitmap? picture)
    {
        _calls.Add(notice.Title);
        await _answer.Task;
    }

    Task INoticeSystem.Clear()
    {
        _calls.Add("clear");
        return Task.CompletedTask;
    }
}
