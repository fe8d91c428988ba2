using System.Numerics;
using Kesh.Content.Facts;
using Kesh.Engine.Tree;
using Kesh.Simulation.Numbers;

namespace Kesh.Client.Battle.View.Shows;

/// <summary>Shows areas on the ground, such as ice, puddles and scorched earth.</summary>
public sealed class GroundAreas(UnitViewServices services) : Component
{
    /// <summary>While at least this many areas are visible, minor ones are left out.</summary>
    private const int Crowd = 14;

    private readonly List<Area> _areas = new(128);

    /// <summary>
    /// Time of the fight since the latest call of <see cref="Place"/>, in seconds. Areas that are shown now start that
    /// much later.
    /// </summary>
    public float Unplaced { get; set; }

    /// <param name="owner">
    /// Object that ends the area with <see cref="End"/>. If it is null, the area ends with its animation.
    /// </param>
    /// <param name="aside">
    /// How far the unit at this place is drawn from it. Only areas that are smaller than a cell follow its feet; larger
    /// ones show which cells a talent reaches.
    /// </param>
    public void Show(GroundShow show, LogicPoint at, object? owner = null, Vector2 aside = default) =>
        Show(show, at, at, float.PositiveInfinity, owner, show.Radius < 1f ? aside : default);

    /// <summary>Shows an area that moves from one place to another and ends there.</summary>
    /// <param name="seconds">Duration of the way, in seconds of the fight.</param>
    public void Show(GroundShow show, LogicPoint from, LogicPoint to, float seconds, object? owner, Vector2 aside = default)
    {
        // Forget areas that are over first, because the pool may use their views again.
        _areas.RemoveAll(static area => !area.View.Node.ActiveSelf);
        if (show.IsMinor && _areas.Count >= Crowd)
        {
            return;
        }

        var view = services.Pool.Get<AreaView>(services.Templates.Area(show.Picture));
        view.Fx.Init();
        if (owner != null)
        {
            view.Fx.WaitTime = -1f;
        }

        view.Skeleton.Opacity = show.Opacity;
        var area = new Area(view, owner, from, to, show, seconds, aside) { Age = -Unplaced };
        Place(area);
        _areas.Add(area);
    }

    public void End(object owner)
    {
        foreach (var area in _areas)
        {
            if (area.Owner == owner && area.View.Node.ActiveSelf)
            {
                area.View.Fx.Release();
            }
        }
    }

    public void Clear()
    {
        foreach (var area in _areas)
        {
            area.View.Node.ActiveSelf = false;
        }

        _areas.Clear();
    }

    /// <summary>
    /// Puts all areas at their current places. The shape of the cells can change during a fight.
    /// </summary>
    /// <param name="seconds">Time of the fight since the previous call.</param>
    public void Place(float seconds)
    {
        Unplaced = 0f;
        for (var i = _areas.Count - 1; i >= 0; i--)
        {
            var area = _areas[i];
            if (!area.View.Node.ActiveSelf)
            {
                _areas.RemoveAt(i);
                continue;
            }

            area.Age += seconds;
            if (area.Age >= area.Seconds)
            {
                area.View.Fx.Release();
                _areas.RemoveAt(i);
                continue;
            }

            Place(area);
            _areas[i] = area;
        }
    }

    private void Place(in Area area)
    {
        var at = area.From + ((area.To - area.From) * (MathF.Max(0f, area.Age) / area.Seconds));
        area.View.Cover(services.Battleground, at, area.Show, isMark: area.Owner != null);
        area.View.Node.LocalPosition += area.Aside;
    }

    private record struct Area(AreaView View, object? Owner, LogicPoint From, LogicPoint To, GroundShow Show, float Seconds, Vector2 Aside)
    {
        public float Age { get; set; }
    }
}
