/*
 * Draws a text label for each unit view that has a unit, built from the unit's current values.
 * While a switch in Tweaks is on, Update marks the renderer as changed every time it runs. Draw
 * goes through the fight's units and then the squad, and hands Write a running index. Write fills
 * one shared line buffer and reuses the text layout kept at that index.
 */
using System.Numerics;
using System.Text;
using Kesh.Client.Battle.Match;
using Kesh.Client.Foundation.Debugging;
using Kesh.Engine.Drawing;
using Kesh.Engine.Text;
using Kesh.Engine.Tree;
using Kesh.Simulation.Units;

namespace Kesh.Client.Battle.View;

/// <summary>
/// Writes information for developers above the units. Switches in <see cref="Tweaks"/> select what is shown.
/// </summary>
public sealed class UnitLabels : Renderer, IUpdated
{
    private const float Unit = 0.01f;

    private static readonly Vector2 Box = new(300f, 160f);
    private static readonly TextStyle Style = new()
    {
        Font = FontLibrary.Black, Size = 16f, Outline = 0.2f, IsRich = false, Glides = true, Anchor = TextAnchor.Bottom,
    };

    /// <summary>
    /// Grows to the largest number of labels drawn at once. Entries beyond the current count stay
    /// for reuse but aren't drawn.
    /// </summary>
    private readonly List<TextLayout> _texts = [];
    private readonly StringBuilder _line = new();
    private bool _isOn;

    public required FightView Fight { get; init; }

    public required BattleManager Battle { get; init; }

    public required Tweaks Tweaks { get; init; }

    private bool ShowsCodes => Tweaks.ShowBattleUnitIds || Tweaks.VisualizeIdsInBattle.Value;

    private bool IsAsked => ShowsCodes || Tweaks.EnableBattleUnitLogs.Value || Tweaks.VisualizeHpInBattle.Value
        || Tweaks.VisualizeTalentCooldownInBattle.Value;

    public void Update()
    {
        // The old state counts too: when the last switch goes off, one more change is marked, and
        // Draw then writes nothing.
        if (_isOn || IsAsked)
        {
            _isOn = IsAsked;
            MarkChanged();
        }
    }

    /// <summary>Returns the point above a unit's head on which its label is.</summary>
    internal static Vector2 PlaceOn(UnitView view) => view.Node.LocalPosition + new Vector2(0f, view.Height * view.Node.LocalScale.Y);

    protected override void Draw(DrawList list, in DrawScope scope)
    {
        if (!_isOn)
        {
            return;
        }

        var count = 0;
        foreach (var view in Fight.Units)
        {
            if (view.Unit is { } unit)
            {
                Write(view, unit.Code, unit.LogicCoords.Col, unit.LogicCoords.Row, unit, list, scope, count++);
            }
        }

        foreach (var unit in Battle.Squad)
        {
            if (unit.View is { } view)
            {
                // There is no BattleUnit here, so null leaves out hit points and cooldowns. The
                // index continues from the first loop.
                Write(view, BattleUnit.MakeCode(unit.Card.TechnicalName, unit.UniqId), unit.Coords.Col, unit.Coords.Row, null, list, scope, count++);
            }
        }
    }

    private void Write(UnitView view, string code, int col, int row, BattleUnit? unit, DrawList list, in DrawScope scope, int index)
    {
        _line.Clear();
        if (ShowsCodes)
        {
            _line.Append(code);
        }

        if (Tweaks.EnableBattleUnitLogs.Value)
        {
            _line.Append($" ({col}:{row})");
        }

        if (unit != null && Tweaks.VisualizeHpInBattle.Value)
        {
            _line.Append($"\n{unit.Hp}/{unit.FullHp}");
        }

        if (unit != null && Tweaks.VisualizeTalentCooldownInBattle.Value)
        {
            foreach (var cooldown in unit.TalentCooldowns)
            {
                if (cooldown.Timer > 0f)
                {
                    _line.Append(System.Globalization.CultureInfo.InvariantCulture, $"\n{cooldown.Talent.Record.Title} - {cooldown.Timer:0.00}");
                }
            }
        }

        // Adds at most one layout per call, so indexes must start at 0 and rise without gaps in
        // each drawing.
        if (_texts.Count == index)
        {
            _texts.Add(new TextLayout(Stage.Typesetter) { Box = Box, Style = Style });
        }

        // Trimming removes the separator left in front when earlier parts are off: "\n30/50"
        // becomes "30/50".
        _texts[index].SetText(_line.ToString().Trim());
        // Applied from left to right: centre the box, scale it, move it to the head. Its left edge
        // lands 150 * 0.01 = 1.5 world units left of that point.
        var place = Matrix3x2.CreateTranslation(-Box.X / 2f, 0f) * Matrix3x2.CreateScale(Unit) * Matrix3x2.CreateTranslation(PlaceOn(view));
        _texts[index].Draw(list, place, scope, Rgba.White);
    }
}
