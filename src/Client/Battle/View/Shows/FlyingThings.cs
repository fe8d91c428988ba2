using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View.Shows;

/// <summary>
/// Shows things that fly from one unit to another, such as rolls and notes. They don't affect the fight.
/// </summary>
public sealed class FlyingThings(UnitViewServices services) : Component
{
    /// <summary>
    /// Time between two things that fly to the same unit, in seconds. It is shorter if there is no time for all of
    /// them.
    /// </summary>
    private const float LongestGap = 0.09f;

    /// <summary>Share of the time until the last landing that each thing can use for its flight at least.</summary>
    private const float LeastFlight = 0.5f;

    /// <summary>Share of a unit's height at which things start and land.</summary>
    private const float Chest = 0.5f;

    private readonly List<Flight> _flights = new(64);

    /// <summary>
    /// Time of the fight since the latest call of <see cref="Place"/>, in seconds. Things that are sent now start that
    /// much later.
    /// </summary>
    public float Unplaced { get; set; }

    /// <param name="delay">
    /// Time until the last thing should land, in seconds of the fight; 0 if the first one should start at once and all
    /// take their usual time.
    /// </param>
    public void Send(FlightShow show, BattleUnit from, BattleUnit to, float delay)
    {
        if (from.View is not UnitView start || to.View is not UnitView end)
        {
            return;
        }

        var gaps = show.Count - 1;
        var gap = delay > 0f ? MathF.Min(LongestGap, delay * (1f - LeastFlight) / int.Max(1, gaps)) : LongestGap;
        var seconds = delay > 0f ? MathF.Min(show.Seconds, delay - (gap * gaps)) : show.Seconds;
        var wait = MathF.Max(0f, delay - seconds - (gap * gaps));
        for (var i = 0; i < show.Count; i++)
        {
            _flights.Add(new Flight(show, from, to, start, end, seconds) { Age = -Unplaced - wait - (gap * i) });
        }
    }

    public void Clear()
    {
        foreach (var flight in _flights)
        {
            flight.Thing?.Release();
        }

        _flights.Clear();
    }

    /// <param name="seconds">Time of the fight since the previous call.</param>
    /// <param name="size">Factor for the size of all things; they are smaller in a crowd.</param>
    public void Place(float seconds, float size)
    {
        Unplaced = 0f;
        for (var i = _flights.Count - 1; i >= 0; i--)
        {
            var flight = _flights[i];
            flight.Age += seconds;
            if (flight.Age >= flight.Seconds || (flight.Thing == null && flight.From.Hp <= 0))
            {
                flight.Thing?.Release();
                _flights.RemoveAt(i);
                continue;
            }

            if (flight.Age >= 0f)
            {
                Move(ref flight, size);
            }

            _flights[i] = flight;
        }
    }

    private void Move(ref Flight flight, float sizeInCrowd)
    {
        if (flight.Thing == null)
        {
            flight.Thing = services.Pool.Get<ThingView>(services.Templates.Thing(flight.Show.Picture));
            flight.Thing.Skeleton.Play("idle", loop: true);
            flight.Start = Middle(flight.StartView);
        }

        // If the target has left the field, the thing flies to where it was.
        if (flight.EndView.Unit == flight.To)
        {
            flight.End = Middle(flight.EndView);
        }

        var share = flight.Age / flight.Seconds;
        var at = Vector2.Lerp(flight.Start, flight.End, share);
        var size = services.Battleground.GetDepthScale(at.Y) * flight.Show.Size * sizeInCrowd;
        flight.Thing.Node.LocalPosition = at + new Vector2(0f, 4f * share * (1f - share) * flight.Show.Height);
        flight.Thing.Node.LocalScale = new Vector2(size);
        // The drawings of bullets point downwards.
        var way = flight.End - flight.Start;
        flight.Thing.Node.LocalRotation = float.RadiansToDegrees(MathF.Atan2(way.X, -way.Y));
    }

    private static Vector2 Middle(UnitView view) => view.Node.LocalPosition + new Vector2(0f, view.Height * view.Node.LocalScale.Y * Chest);

    private record struct Flight(FlightShow Show, BattleUnit From, BattleUnit To, UnitView StartView, UnitView EndView, float Seconds)
    {
        /// <summary>Time since the start, in seconds; negative before the start.</summary>
        public float Age { get; set; }

        public Vector2 Start { get; set; }

        public Vector2 End { get; set; }

        /// <summary>The view; null before the start.</summary>
        public ThingView? Thing { get; set; }
    }
}
