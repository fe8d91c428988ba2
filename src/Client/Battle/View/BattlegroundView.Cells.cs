/*
 * Colours, orders and outlines the cells in Slots, which UpdateField creates anew for each fight
 * mode. CornersOf runs when cells are built and again when the window's shape changes, so Layout
 * and Projection must be set first. Highlights and pings share a cell's FillColor and FillPhase,
 * so a later one takes over the colour of an earlier one.
 */
using System.Numerics;
using Kesh.Core.Events;
using Kesh.Engine.Drawing;
using Kesh.Engine.Tweens;
using Kesh.Simulation.Field;

namespace Kesh.Client.Battle.View;

/// <content>The cells: their shape, drawing order and highlights.</content>
public sealed partial class BattlegroundView
{
    /// <summary>
    /// The five steps in which a pinged cell flashes, with their length in seconds and the brightness at their end.
    /// </summary>
    private static readonly (float Seconds, float Level)[] PingSteps =
    [
        (0.23333333f, 0f), (0.26666668f, 0.7411765f), (0.33333334f, 0.2509804f), (0.33333334f, 0.7058824f), (0.33333334f, 0f),
    ];

    public void HighlightCell(Coords coords, HighlightType type)
    {
        var cell = Slots[coords.Row, coords.Col];
        cell.FillColor = type switch
        {
            HighlightType.Hero => ColorHero,
            HighlightType.Buff => ColorBuff,
            HighlightType.Hint => ColorHint,
            _ => throw new ArgumentOutOfRangeException(nameof(type)),
        };
        cell.FillPhase = 1f;
    }

    /// <summary>Removes the highlights from the player's half.</summary>
    public void ClearCellColors()
    {
        // Rows / 2 rounds down: of 5 rows, only rows 0 and 1 are cleared.
        for (var row = 0; Geometry.Rows > 1 && row < Geometry.Rows / 2; row++)
        {
            for (var col = 0; col < Geometry.Cols; col++)
            {
                Slots[row, col].FillPhase = 0f;
            }
        }
    }

    public void RestoreSlotOrders()
    {
        for (var row = 0; row < Geometry.Rows; row++)
        {
            for (var col = 0; col < Geometry.Cols; col++)
            {
                // SlotOrders holds Rows - row, so with 4 rows the nearest gets 4 and the farthest
                // 1, and nearer cells are drawn over farther ones.
                Slots[row, col].Order = SlotOrders[row, col];
                Slots[row, col].Layer = row < Geometry.Rows / 2 ? SortingLayer.CellsSelf : SortingLayer.Default;
            }
        }
    }

    /// <summary>
    /// The steps last 1.5 seconds together and end at 0, so a highlight that the cell had before is
    /// gone afterwards.
    /// </summary>
    public void ShowPingEffect(Coords coords)
    {
        var cell = Slots[coords.Row, coords.Col];
        cell.FillPhase = 0f;
        cell.FillColor = ColorPing;
        var steps = Tween.Sequence();
        foreach (var (seconds, level) in PingSteps)
        {
            steps.Append(Tween.To(() => cell.FillPhase, value => cell.FillPhase = value, level, seconds));
        }

        steps.SetTarget(cell);
        Streams.Raise<object>(BattleSoundEvent.PingEffect, cell);
    }

    /// <summary>
    /// Returns the corners of a cell, relative to its middle. Neighbouring cells meet halfway between their middles.
    /// Cells at the edge extend as far outwards as inwards.
    /// </summary>
    private (Vector2 LeftBottom, Vector2 LeftTop, Vector2 RightTop, Vector2 RightBottom) CornersOf(int row, int col)
    {
        var last = Geometry.Rows - 1;
        var y = Y(row);
        // Row 0 has no row below it and borrows the gap to row 1; the last row likewise borrows
        // the gap beneath it.
        var below = (Y(int.Max(row, 1)) - Y(int.Max(row, 1) - 1)) / 2f;
        var above = (Y(int.Min(row, last - 1) + 1) - Y(int.Min(row, last - 1))) / 2f;
        var at = Projection.SlotPosition(row, col);
        return (Corner(-0.5f, -below), Corner(-0.5f, above), Corner(0.5f, above), Corner(0.5f, -below));

        float Y(int r) => Projection.SlotPosition(r, 0).Y;

        Vector2 Corner(float side, float up)
        {
            var middle = (Projection.SlotPosition(0, 0).X + Projection.SlotPosition(0, Geometry.Cols - 1).X) / 2f;
            var (wide, narrow) = (CellWidth(0), CellWidth(last));
            // Width changes linearly with height, measured from row 0 at Y = 0. Neighbouring rows
            // evaluate it at the same shared edge, so their corners coincide.
            var width = wide + ((narrow - wide) * (y + up) / Y(last));
            // With 4 columns, the left edge of column 0 is 0 - 0.5 - 1.5 = -2 widths from the
            // field's middle.
            return new Vector2(middle + ((col + side - ((Geometry.Cols - 1) / 2f)) * width) - at.X, up);
        }

        // A single column has no gap to measure, and the division would be by zero.
        float CellWidth(int r) => Geometry.Cols == 1
            ? SlotWidth
            : (Projection.SlotPosition(r, Geometry.Cols - 1).X - Projection.SlotPosition(r, 0).X) / (Geometry.Cols - 1);
    }
}
