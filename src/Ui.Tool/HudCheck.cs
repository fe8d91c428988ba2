using System.Numerics;
using Kesh.Client.Battle.View;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tree;
using Kesh.Engine.Ui;

namespace Kesh.Ui.Tool;

/// <summary>Finds units that the hud covers, so that players can't see their heads or health bars.</summary>
internal static class HudCheck
{
    /// <summary>Overlap that players don't notice, in window pixels.</summary>
    private const float Slack = 1f;

    /// <summary>Containers of emoji, which may cover units because they soon disappear.</summary>
    private static readonly ContainerRole[] Emoji =
        [ContainerRole.PlayerSmiles, ContainerRole.TeammateSmiles, ContainerRole.OpponentSmiles, ContainerRole.SecondOpponentSmiles];

    /// <param name="field">Node that contains the units.</param>
    /// <param name="camera">The camera that shows the field.</param>
    public static IEnumerable<string> Find(Window hud, Node field, Camera camera)
    {
        var (graphics, units) = (new List<Graphic>(), new List<UnitView>());
        hud.Node.GetAllInChildren(graphics);
        field.GetAllInChildren(units);
        var emoji = Emoji.Select(role => hud.GetContainer(role)!.Node).ToList();
        var shown = graphics.FindAll(graphic => graphic is Image or Label { Text: not "" } && IsVisible(graphic.Node, emoji));
        foreach (var unit in units)
        {
            var area = FindArea(unit, camera);
            if (shown.Find(graphic => area.Overlaps((graphic as Label)?.WorldLetters ?? graphic.Node.Rect!.WorldBox, Slack)) is { } cover)
            {
                yield return $"{cover.Node} covers {unit.Card!.TechnicalName}";
            }
        }
    }

    /// <summary>
    /// Returns the area from a unit's feet to its head and health bar, in window pixels. It is as wide as the bar, even
    /// if the unit shows none.
    /// </summary>
    private static Box FindArea(UnitView unit, Camera camera)
    {
        var bar = new Vector2(unit.HpBar.Width, unit.HpBar.Height) / 200f;
        var top = unit.HpBar.Node.IsActive ? MathF.Max(unit.Height, unit.HpBar.Node.LocalPosition.Y + bar.Y) : unit.Height;
        var area = new Box(new Vector2(-bar.X, 0f), new Vector2(bar.X, top)).Transform(unit.Node.WorldMatrix);
        return new Box(camera.WorldToScreen(area.Min), camera.WorldToScreen(area.Max));
    }

    /// <param name="ignored">Elements that count as invisible, with everything inside them.</param>
    private static bool IsVisible(Node? node, List<Node> ignored)
    {
        for (; node != null; node = node.Parent)
        {
            if (ignored.Contains(node) || node.Get<AlphaGroup>() is { Alpha: 0f })
            {
                return false;
            }
        }

        return true;
    }
}
