using Kesh.Client.Battle.Match;
using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Players;
using Kesh.Client.Battle.Match.Rounds;
using Kesh.Client.Battle.Match.Squads;
using Kesh.Client.Battle.View;
using Kesh.Client.Foundation.Pools;
using Kesh.Client.Ui.Screens;
using Kesh.Content;
using Kesh.Content.Facts;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Drawing;
using Kesh.Engine.Input;
using Kesh.Engine.Tree;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Input;

/// <summary>
/// Lets the player point out cells to their partner by touching them, while the partner places cards. This is possible
/// only a few times per round.
/// </summary>
public sealed class TeammatePings(
    Stage stage, Camera camera, SlotManager slots, Teams teams, SharedState state, BattleContext battleContext, UnitViewServices services,
    BattleSettings settings, Storage storage) : IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _subscriptions = [];
    private readonly HashSet<Coords> _shown = [];
    private PlacementConstraints? _constraints;
    private bool _isDisabled;
    private bool _isTouched;

    /// <summary>Number of times that the player may still point out a cell in this round.</summary>
    public ReactiveProperty<int> Left { get; } = new(0);

    /// <summary>
    /// Whether it is the preparation, but not the player's own turn. At other times, touches can't point out cells.
    /// </summary>
    private bool MayPoint => state.IsPreparation && teams.Self != null && state.GetState(teams.Self) is { IsPicked: false };

    public void Initialize()
    {
        if (battleContext.FightMode == FightMode.Coop)
        {
            Streams.AddRange(
                _subscriptions,
                Streams.Subscribe<PlayerStartRoundData>(NetGlobalEvent.RoundStarted, OnRoundStarted),
                Streams.Subscribe<PingData>(NetPlayerEvent.TeammatePing, ping => Show(ping.Coords)),
                Streams.Subscribe<bool>(UiEvent.SetPingsDisabled, isDisabled => Disable(isDisabled).Forget("#ui# Switching pings")),
                Streams.Subscribe<PlacementConstraints>(UiEvent.EnableMovingConstraints, constraints => _constraints = constraints),
                Streams.Subscribe(UiEvent.DisableMovingConstraints, () => _constraints = null));
        }
    }

    public void Dispose() => _subscriptions.Dispose();

    public void Tick()
    {
        if (_subscriptions.Count == 0 || stage.GetFieldTouch() is not { } touch)
        {
            return;
        }

        if (touch.Phase == TouchPhase.Began)
        {
            _isTouched = MayPoint;
        }
        else if (touch.Phase == TouchPhase.Ended && _isTouched)
        {
            _isTouched = false;
            Point(services.Battleground.GetCoords(camera.ScreenToWorld(touch.Position)));
        }
    }

    private void Point(Coords cell)
    {
        // Touches outside the field are ignored.
        if (!MayPoint || !cell.HasValue)
        {
            return;
        }

        if (FindRefusal(cell) is { } refusal)
        {
            Log.Error($"#Kesh-2793# /ShowPingIfNeeded/ {refusal}");
            return;
        }

        Left.Value--;
        teams.Teammate!.Send(PingData.Create(cell));
        Show(cell);
    }

    /// <summary>
    /// Returns the first reason why the player can't point out the cell, as text for the log; null if they can. If the
    /// reason is the round's limit, also tells the player.
    /// </summary>
    private string? FindRefusal(Coords cell)
    {
        var (own, teammate) = (state.GetState(teams.Self), state.GetState(teams.Teammate));
        if (teammate is not ({ WasPicked: true } or { IsPicked: true }))
        {
            return "_teammateWasPicked=False";
        }

        if (own is not { IsPicked: true } && !teammate.IsPicked)
        {
            return "_teams.Self.IsPicked=False\n_teams.Teammate.IsPicked=False";
        }

        if (ScreenType.BattleCardInfo.IsOpened())
        {
            return "ScreenType.BattleCardInfo.IsOpened()=True";
        }

        if (_shown.Contains(cell))
        {
            return "_pingsShowing.Contains(coords)=True";
        }

        if (_constraints?.IsValid(cell) == false)
        {
            return "(_constraints != null && !_constraints.IsValid(coords))=True";
        }

        if (Left.Value <= 0)
        {
            Streams.Raise(UiEvent.ShowNotification, storage.GetPhrase("cooppvp_preparephase_pinglimit"));
            return $"_pingsCount.Value={Left.Value}";
        }

        // Cells that a mob blocks can't be pointed out.
        var (isFree, isInside) = (cell.HasValue && !slots.IsBusyByMob(cell), slots.IsInsideSquadArea(cell));
        return isFree && isInside && !_isDisabled
            ? null
            : $"coords.HasValue={isFree}\n_slotManager.IsInsideSquadArea(coords)={isInside}\n(!_pingsDisabled)={!_isDisabled}";
    }

    /// <summary>
    /// Forbids or allows pointing out cells. This takes effect in the next frame, so that a touch that ends in this
    /// frame is handled as before.
    /// </summary>
    private async Task Disable(bool isDisabled)
    {
        await Waits.WaitOneFrame();
        _isDisabled = isDisabled;
    }

    private void Show(Coords cell)
    {
        if (services.Templates.Fx(settings.PingEffectPrefab) is not { } template || !slots.IsInsideSquadArea(cell) || !_shown.Add(cell))
        {
            return;
        }

        var effect = services.Pool.GetFxObserver(template);
        effect.SetOnDisableAction(_ => _shown.Remove(cell));
        effect.Node.LocalPosition = services.Battleground.GetNormalViewPosition(cell.Row, cell.Col);
        effect.Node.LocalScale = new(services.Battleground.FieldScale);
        services.Battleground.ShowPingEffect(cell);
        Streams.Raise(UiEvent.TutorialPingShown);
    }

    private void OnRoundStarted(PlayerStartRoundData data)
    {
        if (teams.IsSelf(data.PlayerId))
        {
            Left.Value = storage.GameSettings.PingsLimit;
            _shown.Clear();
        }
    }
}
