/*
 * Draws a profile from a UserData, either the one passed as context or one built from the player's
 * own UserInfo. OnOpen fills the fixed texts once, while name, avatar and frame follow their
 * reactive properties. UpdateUserLeague redraws everything about ratings and owns the season
 * countdown; it runs on opening, when the player's own ratings change, and when the countdown
 * ends. Another player's profile gets no rating updates and can't open the editor.
 */
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;
using Kesh.Core.Time;
using R3;

namespace Kesh.Client.Meta.Features.Profile;

/// <summary>Shows a player's achievements. Without a context, it shows the player of this game.</summary>
[UiScreen(ScreenType.UserProfile)]
public sealed class UserProfileWindow(UserInfo userInfo, ServerTime serverTime) : Window
{
    private UserData _userData = null!;
    private bool _isAnotherPlayer;
    /// <summary>
    /// Countdown to the season's end. UpdateUserLeague replaces it, so at most one is held at a
    /// time.
    /// </summary>
    private IDisposable? _seasonTimer;

    protected override void OnOpen(object? context)
    {
        _userData = context as UserData ?? new UserData(userInfo);
        // The ids decide, not the presence of a context, so the player's own entry passed as
        // context still counts as their own profile.
        _isAnotherPlayer = _userData.Id != userInfo.Id.Value;
        _ = SetState(_isAnotherPlayer ? StateRole.AnotherPlayer : StateRole.Reset);
        CloseOn(ButtonRole.Ok, ButtonRole.Cancel, ButtonRole.Exit);
        OnClick(ButtonRole.ChangeName, OnEditProfileOpen);
        OnClick(ButtonRole.ChangeAvatar, OnEditProfileOpen);
        WhileOpened.Add(_userData.Avatar.Subscribe(_ => UpdateAvatarView()));
        WhileOpened.Add(_userData.AvatarFrame.Subscribe(_ => UpdateAvatarView()));
        WhileOpened.Add(_userData.Nick.Subscribe(nick => SetText(TextRole.Name, nick)));
        SetText(TextRole.Title, Storage.GetPhrase(_userData.PastRatingMax == null ? "Profile_title" : "Profile_season_last"));
        UpdateUserLeague();
        // The combined ratings arrive once on subscribing. Skip(1) drops that first set, which the
        // call above has already drawn.
        if (!_isAnotherPlayer)
        {
            // When a season ends, the server updates the player's ratings a moment later. The window must show the new
            // ones.
            WhileOpened.Add(Observable.CombineLatest(userInfo.Rating, userInfo.RatingMax, userInfo.SeasonLastRating, userInfo.SeasonBestRating)
                .Skip(1).Subscribe(_ => UpdateOwnRatings()));
        }

        UpdateUserWinRate();
        SetText(TextRole.Level, _userData.CastleLevel);
        SetText(TextRole.CardCollectedCount, $"{_userData.UnlockedCards}/{Storage.Cards.Values.Count(static card => card.ShowInDeck)}");
        SetAmount(TextRole.LegendaryWinCount, _userData.FlawlessFightsCount);
        SetText(TextRole.FavoriteCard, _userData.FavoriteCardName);
        Rect.RebuildLayout();
    }

    /// <summary>
    /// The countdown isn't added to WhileOpened, so it is stopped here.
    /// </summary>
    protected override void OnClose() => _seasonTimer?.Dispose();

    private void UpdateOwnRatings()
    {
        _userData.Rating = userInfo.Rating.Value;
        // Fill doesn't copy Rating, which is why it is set separately before this.
        _userData.Fill(userInfo);
        UpdateUserLeague();
    }

    private void UpdateUserLeague()
    {
        // Without this, every redraw would leave an older countdown running with its own end time.
        _seasonTimer?.Dispose();
        SetAmount(TextRole.Rating, _userData.Rating);
        var league = Storage.FindLeagueByRating(_userData.RatingMax);
        var inSeason = league?.IsSeasonLeague() == true;
        _ = SetState(inSeason ? StateRole.SeasonInfoAvailable : StateRole.SeasonInfoUnavailable);
        if (inSeason)
        {
            SetAmount(TextRole.MaxRating, _userData.RatingMax);
            // A season rating of 0 is replaced by the current rating: with 0 and a Rating of 1200,
            // the text shows 1200. The best rating below works the same way.
            SetAmount(TextRole.LastRating, _userData.SeasonLastRating > 0 ? _userData.SeasonLastRating : _userData.Rating);
            SetAmount(TextRole.BestRating, _userData.SeasonBestRating > 0 ? _userData.SeasonBestRating : _userData.Rating);
            SetImage(ImageRole.NewLeague, league!.IconPath);
            var end = Storage.SeasonSettings.GetNextSeasonStart(serverTime.UtcNow);
            _seasonTimer = EverySecond(() => UpdateTimer(end));
        }

        // The larger value wins: a season best of 1500 and a RatingMax of 1400 show 1500.
        SetTextValues(TextRole.MaxRatingCount, new Amount(Math.Max(_userData.SeasonBestRating, _userData.RatingMax)));

        // If another player was clicked in a past season's leaderboard, the upper part shows their league in that
        // season. The season's panel always shows the current league.
        league = _userData.PastRatingMax is { } past ? Storage.FindLeagueByRating(past) : league;
        SetText(TextRole.CurrentLeague, league?.Title);
        if (league != null)
        {
            SetImage(ImageRole.League, league.IconPath);
        }
    }

    private void UpdateTimer(DateTime end)
    {
        // Once the end is reached, the redraw disposes this countdown and, if the league still has
        // seasons, starts one for the next season start.
        if (end <= serverTime.UtcNow)
        {
            UpdateUserLeague();
        }
        else
        {
            SetTimeLeft(TextRole.SeasonEndsTimer, end - serverTime.UtcNow);
        }
    }

    private void UpdateUserWinRate()
    {
        var (wins, fights) = (_userData.WinCount, _userData.FightsCount);
        // Math.Max avoids dividing by zero, so a player without fights gets 0%. Halves round to
        // the even number: 1 win in 8 fights is 12.5 and shows 12%.
        SetText(TextRole.PlayerWinRate, $"{(int)Math.Round(100d * wins / Math.Max(1, fights))}%");
        SetAmount(TextRole.WinCount, wins);
        // Each fight that wasn't won counts as a defeat here.
        SetAmount(TextRole.DefeatCount, fights - wins);
    }

    private void UpdateAvatarView()
    {
        // Nothing is drawn until both parts are known. Either subscription may call this, so it
        // reads both current values.
        if (_userData is { Avatar.CurrentValue: { } avatar, AvatarFrame.CurrentValue: { } frame })
        {
            Refs.FillUserAvatarView(avatar.Path, frame.Path);
        }
    }

    private void OnEditProfileOpen()
    {
        // The edit buttons are bound for every profile, so this check keeps them without effect on
        // another player's.
        if (!_isAnotherPlayer)
        {
            ScreenType.EditProfile.Open();
        }
    }
}
