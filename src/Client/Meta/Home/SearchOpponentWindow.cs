using Kesh.Client.Foundation.Assets;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Sounds;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.App;
using Kesh.Core.Chance;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;
using Kesh.Runtime;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// Shows tips while the server looks for other players. If only bots are allowed, the search is usually only simulated.
/// </summary>
[UiScreen(ScreenType.SearchOpponent)]
public sealed class SearchOpponentWindow(UserInfo userInfo, Tweaks tweaks) : Window, IUpdated
{
    /// <summary>Time after which a tip counts as read, in seconds.</summary>
    private const float ReadingTime = 1f;

    /// <summary>
    /// Minimum delay before the music of home returns, in seconds. It gives a battle time to start loading.
    /// </summary>
    private const float MusicReturnDelay = 0.3f;

    private readonly List<Tips> _allowedTips = [];
    private FightMode _fightMode;

    /// <summary>Remaining time of a simulated search, in seconds; 0 or less if none is running.</summary>
    private float _fakeSearchTimer = -1f;

    private int _currentTipIndex = -1;
    private float _tipTimer = -1f;
    private float _readingTimer = -1f;

    /// <summary>Music that plays during the search.</summary>
    [Authored]
    public AssetLink<SoundActionChainConfig>? Music { get; set; }

    public void Update()
    {
        var passed = Stage.Loop.Clock.Delta;
        if (_fakeSearchTimer.IsTimerComplete(passed))
        {
            Streams.Raise(UiEvent.StartBotFight, _fightMode);
        }

        if (_readingTimer.IsTimerComplete(passed))
        {
            userInfo.MarkTipAsViewed(_allowedTips[_currentTipIndex].Id);
        }

        if (_tipTimer.IsTimerComplete(passed))
        {
            OnTipButtonClick(forward: true);
        }
    }

    protected override void OnOpen(object? context)
    {
        Streams.Raise(SoundEvent.BackgroundTo, Music?.Asset);
        OnClick(ButtonRole.Cancel, OnCancelClick);
        OnClick(ButtonRole.Right, () => OnTipButtonClick(forward: true));
        OnClick(ButtonRole.Left, () => OnTipButtonClick(forward: false));
        (_fakeSearchTimer, _tipTimer, _readingTimer, _currentTipIndex) = (-1f, -1f, -1f, -1);
        _fightMode = (FightMode)context!;
        var league = Storage.FindLeagueByRating(userInfo.RatingMax.Value)!;
        var match = Storage.MatchSettings;
        var (onlyBots, duration) = _fightMode switch
        {
            FightMode.Duel => (
                userInfo.ForceNextFightWithBot.Value || league.ForceBotMatching || match.MatchingDuelOnlyBots, match.DuelBotSearchDuration),
            FightMode.Coop => (match.MatchingCoopOnlyBots, match.SearchDuration),
            _ => throw new ArgumentOutOfRangeException(nameof(context), _fightMode, null),
        };
        if (onlyBots && !tweaks.ForceMatchRealPlayer && !match.DuelAlwaysUser)
        {
            _fakeSearchTimer = SharedRandom.Range(0, duration);
        }

        if (_fakeSearchTimer <= 0f)
        {
            Streams.Raise(UiEvent.StartEsrvMatchingClick);
        }

        ChooseTips(league.Rating);
        SetState(_allowedTips.Count > 0 ? StateRole.Show : StateRole.Hide);
        if (_allowedTips.Count > 0)
        {
            _currentTipIndex = 0;
            ShowNextTip();
        }
    }

    protected override void OnClose()
    {
        (_fakeSearchTimer, _tipTimer, _readingTimer) = (-1f, -1f, -1f);

        // When the game reloads, the window is no longer on the stage, and the next scene chooses the music.
        if (Node.Stage is { } stage)
        {
            ReturnMusic(stage.Loop.Waits).Forget("#sound# Returning to the music of home");
        }
    }

    /// <summary>
    /// Returns to the music of home unless a battle follows. A battle chooses its own music while it loads.
    /// </summary>
    private async Task ReturnMusic(FrameWaits waits)
    {
        await waits.Seconds(MusicReturnDelay);
        await waits.Until(static () => !ScreenType.LoadingSplashScreen.IsOpened());
        if (!IsOpened)
        {
            Streams.Raise(SoundEvent.BackgroundToPrevious);
        }
    }

    /// <summary>
    /// Selects the tips for the player's league and lower ones, in random order. Tips that they haven't seen yet come
    /// first.
    /// </summary>
    private void ChooseTips(int rating)
    {
        _allowedTips.Clear();
        foreach (var (_, tip) in Storage.Tips)
        {
            if ((tip.LeagueId?.Rating ?? 0) <= rating)
            {
                _allowedTips.Add(tip);
            }
        }

        _allowedTips.Shuffle();
        var mixed = _allowedTips.OrderBy(tip => userInfo.IsTipViewed(tip.Id)).ToList();
        _allowedTips.Clear();
        _allowedTips.AddRange(mixed);
    }

    private void ShowNextTip()
    {
        var tip = _allowedTips[_currentTipIndex];
        SetText(TextRole.Content, tip.Text);
        (_tipTimer, _readingTimer) = (Math.Max(ReadingTime, Storage.TipsSettings.Duration), ReadingTime);
    }

    private void OnTipButtonClick(bool forward)
    {
        if (_currentTipIndex >= 0)
        {
            _currentTipIndex = (_currentTipIndex + (forward ? 1 : _allowedTips.Count - 1)) % _allowedTips.Count;
            ShowNextTip();
        }
    }

    private void OnCancelClick()
    {
        var isFake = _fakeSearchTimer > 0f;
        _fakeSearchTimer = -1f;
        if (isFake)
        {
            CloseSelf();
        }
        else
        {
            Streams.Raise(UiEvent.CancelEsrvMatchingClick);
        }
    }
}
