using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Tools;
using R3;

namespace Kesh.Client.Meta.Home;

/// <summary>
/// Tells the player that their castle has reached a new level. Levels that it reaches while the window is open are
/// shown one by one.
/// </summary>
[UiScreen(ScreenType.NewCastleLevel), NeedsEvents("UpdateLevel", "Idle")]
public sealed class NewCastleLevelWindow : Window
{
    private readonly CompositeDisposable _disposable = [];
    private int _currNewLevel;
    private int _nextNewLevel;

    protected override void OnOpen(object? context)
    {
        _nextNewLevel = Math.Max(_nextNewLevel, ((Context)context!).NewLevel);
        if (_currNewLevel <= 0)
        {
            ShowNextLevel(_nextNewLevel);
        }
    }

    protected override void OnClose()
    {
        _disposable.Clear();
        _currNewLevel = _nextNewLevel = 0;
        SetState(StateRole.Reset);
    }

    private void ShowNextLevel(int level)
    {
        _currNewLevel = level;
        SetAmount(TextRole.PrevValue, GetHp(level - 1));
        SetAmount(TextRole.NextValue, GetHp(level));
        SetText(TextRole.Level, level - 1);
        Bind();
        SetState(StateRole.ShowLevel);
    }

    private void Bind()
    {
        _disposable.Clear();
        _disposable.Add(GetButton(ButtonRole.Ok)!.Subscribe(OnNextClick));
        _disposable.Add(Refs.AnimationEvent.Subscribe(OnAnimationEvent));
    }

    private void OnAnimationEvent(string name)
    {
        if (name == "UpdateLevel")
        {
            SetText(TextRole.Level, _currNewLevel);
        }
        else if (name == "Idle")
        {
            SetState(StateRole.IdleAnimation);
        }
    }

    private int GetHp(int level) => Storage.CastleSettings.Levels.Find(entry => entry.Level == level)?.Hp ?? 0;

    private void OnNextClick()
    {
        // End the animation now. Otherwise, the next level's number would change as soon as it appears.
        Refs.FinishAnimations();
        if (_currNewLevel < _nextNewLevel)
        {
            ShowNextLevel(_currNewLevel + 1);
        }
        else
        {
            CloseSelf();
        }
    }

    public sealed class Context
    {
        public int NewLevel { get; init; }
    }
}
