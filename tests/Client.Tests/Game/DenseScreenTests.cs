using System.Numerics;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Debugging;
using Kesh.Client.Ui.Screens;
using Kesh.Core.Events;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Game;

/// <summary>
/// On a screen with a scale of 200 %, everything must look as on an ordinary screen if the window has twice as many
/// pixels in each direction.
/// </summary>
public sealed class DenseScreenTests : GameFixture
{
    /// <summary>Maximum difference between two places, in points. Some elements move all the time.</summary>
    private const float Tolerance = 2f;

    /// <summary>Time for which the opponent thinks, in seconds.</summary>
    private const int Long = 1000;

    private static readonly Vector2[] Windows = [new(480f, 400f), new(900f, 600f), new(1600f, 900f)];

    [Fact]
    public void A_scaled_window_has_the_same_layout_as_an_ordinary_one()
    {
        IsWide = true;
        Tweaks.Instance.InfinitePreparation = true;
        StartAtHome();
        StepSeconds(0.5f); // The loading screen is still fading out.
        Array.ForEach(Windows, Compare);
        var delay = User.Storage.GameSettings.BotFightUndoDelay.Data;
        (delay.Min, delay.Max) = (Long, Long + 1);
        Streams.Raise(UiEvent.StartDuelFightWithBotId, 0);
        Until(() => ScreenType.HudNew.IsOpened(), "the battle");
        StepSeconds(4f);
        Array.ForEach(Windows, Compare);
    }

    private void Compare(Vector2 window)
    {
        var usual = FindPlaces(window, pixelsPerPoint: 1f);
        var dense = FindPlaces(window, pixelsPerPoint: 2f);
        Assert.Equal(usual.Keys, dense.Keys);
        Assert.All(usual, place => Assert.True(IsNear(place.Value, dense[place.Key]), $"{place.Key}: {place.Value} became {dense[place.Key]}"));
    }

    /// <summary>Returns the places of all visible elements in points.</summary>
    private Dictionary<Node, Box> FindPlaces(Vector2 window, float pixelsPerPoint)
    {
        (Stage.PixelsPerPoint, Stage.Size) = (pixelsPerPoint, window * pixelsPerPoint);
        StepSeconds(0.2f);
        var rects = new List<UiRect>();
        Stage.Root.GetAllInChildren(rects);
        return rects.ToDictionary(static rect => rect.Node, rect => rect.WorldBox.Transform(Matrix3x2.CreateScale(1f / pixelsPerPoint)));
    }

    private static bool IsNear(Box one, Box other) =>
        Vector2.Distance(one.Min, other.Min) <= Tolerance && Vector2.Distance(one.Max, other.Max) <= Tolerance;
}
