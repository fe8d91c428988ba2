using Kesh.Client.Battle.Match.Messages;
using Kesh.Client.Battle.Match.Rooms;
using Kesh.Client.Foundation;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Foundation.Scene;
using Kesh.Client.Meta.Features.Adventure;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Adventure;
using Kesh.Client.User.Commands;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Content.Facts;
using Kesh.Core.Amf3;
using Kesh.Core.Events;
using Kesh.Core.Rooms;
using Kesh.Core.Time;
using Kesh.Engine.Scenes;
using Kesh.Runtime;
using Kesh.Simulation.Field;
using R3;

namespace Kesh.Client.Battle.Match.Adventure;

/// <summary>
/// Starts adventure runs: the player can choose a treasure map, a deck and a modifier, and the first battle begins.
/// After the run, this class leads the player back to the home window.
/// </summary>
public sealed class AdventureModeController(
    DuelPhotonManager photonManager, BattleContextFactory factory, Slot<BattleContext> battleContext, UserInfo userInfo,
    Storage storage, BattleSettings battleSettings, StartOffers offers, BattleScreens screens,
    AppContext appContext, SceneManager scenes) : IInitializable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];
    private readonly CancellationTokenSource _gone = new();
    private bool _returnToBaseStarted;

    /// <summary>Whether the game is waiting for the server's answer to the start of a run.</summary>
    private bool _isStarting;

    /// <summary>
    /// Number of maps of the chosen kind that the player had before the run. It is restored if the run is cancelled
    /// before its first battle. When that battle begins, this becomes 0, because the map is spent.
    /// </summary>
    private int _mapsBefore;

    private AdventureModeData Run => userInfo.AdventureMode;

    public void Initialize() => Streams.AddRange(
        _disposable,
        Streams.Subscribe(UiEvent.AdventureModeButtonClick, OnModeClick),
        Streams.Subscribe(SceneEvent.BaseLoaded, GiveUp),
        Streams.Subscribe(UiEvent.AdventureModeReturnToBase, () => OnReturnToBase().Forget("#app# Going home")),
        Streams.Subscribe(UiEvent.FightModeReturnToBase, OnBrokenOff));

    public void Dispose()
    {
        _disposable.Dispose();
        _gone.Cancel();
    }

    private void OnModeClick()
    {
        if (_isStarting || Run.Active || appContext.AppPhase.Value != AppPhase.Base)
        {
            return;
        }

        Streams.Raise(UiEvent.SaveUserPrefs);
        Run.Clear();
        var context = new PveStartWindow.Context(
            [.. userInfo.Items.Where(static item => item.Item?.Type is Item.TreasureMapItem)], Start, OnStartAdventure);
        screens.Open(ScreenType.PveStart, context, context.OnAfterClose);
    }

    /// <param name="map">Treasure map to use; null for a run without a map.</param>
    private void Start(ItemInfo? map)
    {
        if (_isStarting)
        {
            return;
        }

        _isStarting = true;
        new AdventureStartCommand(map?.ItemId ?? 0)
        {
            OnSuccess = reply =>
            {
                if (_gone.IsCancellationRequested || appContext.AppPhase.Value != AppPhase.Base)
                {
                    // The answer was slow, and the player is doing something else by now. They keep the map, because
                    // the server takes it only when the first battle begins.
                    _isStarting = false;
                    return;
                }

                OnStarted(map, reply);
                Close();
            },
            OnError = error =>
            {
                Tell(error);
                Close();
            },

            // The command is repeated automatically and may still start the run, so the player can't start another one
            // yet.
            OnTransportError = error =>
            {
                Tell(error);
                ScreenType.PveStart.Close();
            },
        }.Send();

        static void Tell(string error) => Log.Error($"#pve# The adventure doesn't start: {error}");

        void Close()
        {
            _isStarting = false;
            if (ScreenType.PveStart.IsOpened())
            {
                ScreenType.PveStart.Close();
            }
            else
            {
                OnStartAdventure();
            }
        }
    }

    private void OnStarted(ItemInfo? map, Amf reply)
    {
        if (reply.ContainsKey("data") && reply["data"].ContainsKey("adventureLastRestore"))
        {
            userInfo.AdventureLastRestore.Value = DateTimeUtils.CreateFromUnixTime(reply["data"].GetDouble("adventureLastRestore"));
        }

        (Run.Active, Run.TreasureMap) = (true, map);
        if (map != null)
        {
            _mapsBefore = map.Count;
            map.Count = int.Max(0, map.Count - 1);
        }
    }

    /// <summary>Called when the window for choosing a map has closed, even if the player chose none.</summary>
    private void OnStartAdventure()
    {
        if (!Run.Active)
        {
            return;
        }

        _returnToBaseStarted = false;
        Run.Lives = storage.AdventureSettings.CountLifes;
        var decks = new PveSelectionWindow.DecksContext(
            offers.OfferDecks(), Run.Deck, deck => Run.Deck = deck, ChooseModifier);
        screens.Open(ScreenType.PveSelection, decks, decks.OnAfterClose);
    }

    /// <summary>
    /// Ends the run. If its first battle hasn't begun, the player keeps the map, because the server takes it only when
    /// that battle begins.
    /// </summary>
    private void GiveUp()
    {
        Run.Active = false;
        if (Run.TreasureMap is { } map)
        {
            map.Count = int.Max(map.Count, _mapsBefore);
        }
    }

    private void ChooseModifier()
    {
        if (Run.Deck == null)
        {
            GiveUp();
            return;
        }

        var offered = 0;
        var generate = offers.OfferModifiers();
        var modifiers = new PveSelectionWindow.ModifiersContext(
            () =>
            {
                var modifiers = generate();
                offered = modifiers.Count;
                return modifiers;
            },
            [.. Run.Modifiers],
            modifier =>
            {
                Run.Modifiers.Clear();
                Run.Modifiers.Add(modifier);
            },
            () =>
            {
                if (offered == 0 || Run.Modifiers.Count > 0)
                {
                    StartGameplay();
                }
                else
                {
                    GiveUp();
                }
            });
        screens.Open(ScreenType.PveSelection, modifiers, modifiers.OnAfterClose);
    }

    private void StartGameplay()
    {
        _mapsBefore = 0;
        offers.Clear();
        ScreenType.LoadingSplashScreen.Open();
        var room = EsrvRoomInfo.CreateForAdventure(userInfo);
        var field = battleSettings.GetFightModeInfo(room.FightMode);
        var conf = new BattleContext.InitConf(
            room, storage.FindLeagueByRating(userInfo.RatingMax.Value)!, new FieldGeometry(field.Rows, field.Cols, field.FieldScale))
        {
            IsBotFight = true,
        };
        battleContext.Value = factory.Create(room.FightMode, conf);
        NetworkUtils.Log($"RoomInfo = {UpdateRoomInfoData.Create(room)}");
        photonManager.StartOffline(room);
    }

    /// <summary>
    /// Ends the run if the player is led home during one of its battles, for example because of an error.
    /// </summary>
    private void OnBrokenOff()
    {
        if (Run.Active)
        {
            Run.Active = userInfo.IsInMapRun = false;
            photonManager.Stop().Forget("#photon# Leaving the room");
        }
    }

    private async Task OnReturnToBase()
    {
        if (_returnToBaseStarted)
        {
            return;
        }

        _returnToBaseStarted = true;
        ScreenType.LoadingSplashScreen.Open();
        Run.Active = userInfo.IsInMapRun = false;
        await photonManager.Stop();
        await Waits.WaitOneFrame(_gone.Token);
        _returnToBaseStarted = false;
        if (scenes.Active == SceneNames.CoreGameplay)
        {
            Streams.Raise(UiEvent.LoadBase);
        }
    }
}
