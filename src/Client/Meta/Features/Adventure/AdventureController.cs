using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Adventure;

/// <summary>Opens the current event after the tutorial phase in which the player changes their deck.</summary>
public sealed class AdventureController(UserInfo userInfo, AppContext appContext, TutorialManager tutorialManager)
    : IInitializable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];
    private bool _needShowAdventureScreen;

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe<FinishCondition>(UiEvent.TutorialNextPhaseChanging, _ => HandleTutorialProgress()),
        appContext.TopScreen.Subscribe(OnTopScreenChanged));

    public void Dispose() => _disposable.Dispose();

    public void StartIfApplicable()
    {
        if (_needShowAdventureScreen && userInfo.AdventureCollection.Count > 0)
        {
            _needShowAdventureScreen = false;
            ScreenType.EventQuest.Open();
        }
    }

    /// <summary>
    /// Checks whether the tutorial phase that is ending is one in which the player changes their deck. Called just
    /// before the next phase begins.
    /// </summary>
    private void HandleTutorialProgress() => _needShowAdventureScreen =
        tutorialManager.TryGetTutorialPhase(out var phase) && phase.FinishCondition == FinishCondition.ReplaceDeckCard;

    private void OnTopScreenChanged(ScreenType screen)
    {
        if (screen is ScreenType.Home or ScreenType.Bank)
        {
            StartIfApplicable();
        }
    }
}
