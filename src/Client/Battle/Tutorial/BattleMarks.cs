/*
 * Translates the properties of a tutorial dialog into the context with which its window opens:
 * where the hand points, which areas stay marked and which button matters. Describe looks the
 * buttons up once, but passes most positions as functions, so that they are calculated when the
 * window asks for them and can follow a moving card or camera. The private helpers convert cells,
 * cards and hearts into screen positions or boxes.
 */
using System.Numerics;
using Autofac.Features.AttributeFilters;
using Kesh.Client.Battle.Match.Shop;
using Kesh.Client.Battle.Screens;
using Kesh.Client.Battle.View;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Content.Battle;
using Kesh.Content.Facts;
using Kesh.Engine.Drawing;
using Kesh.Engine.Ui;

namespace Kesh.Client.Battle.Tutorial;

/// <summary>Finds what the dialogs of a tutorial battle point at, on the field and in the window.</summary>
public sealed class BattleMarks([KeyFilter(IDeckWidget.PlayerDeck)] DeckWidget hand, BattlegroundView ground, Camera camera, GameSettings settings)
{
    /// <summary>
    /// Size of the largest unit that a lesson shows, with its outline, in world units at full size. In tall windows,
    /// its arms reach beyond its cell.
    /// </summary>
    private static readonly Vector2 UnitSize = new(2.4f, 2f);

    /// <summary>
    /// HandType decides where the hand starts and ends, MaskType what is marked. If the hand is to
    /// start at a card but none is shown, it starts at the target cell instead. A marked button
    /// that is inactive gives null instead of a box, and one that wasn't found gives no function at
    /// all.
    /// </summary>
    public TutorialWindowContext Describe(BattleDialogInfo dialog)
    {
        var properties = dialog.Properties;
        var tapped = properties.HandTypeScreenButtonSelector.Find()?.Ref.Button.Node.Rect;
        var marked = properties.MaskScreenButtonSelector.Find()?.Ref.Button.Node.Rect;
        return new TutorialWindowContext(dialog, ScreenType.HudNew)
        {
            HandPosition = tapped,
            HandFromScreenPos = properties.HandType switch
            {
                HandType.AnimateFromCellToCell => () => CenterOf(properties.From),
                HandType.AnimateFromDeckToCell => () => Card()?.Center ?? CenterOf(properties.AnimateFromDeckToCellCoords),
                _ => null,
            },
            HandToScreenPos = properties.HandType switch
            {
                HandType.AnimateFromDeckToCell => () => CenterOf(properties.AnimateFromDeckToCellCoords),

                // If dragged units float above the pointer, the tutorial's pointing hand must end below the cell.
                HandType.AnimateFromCellToCell => () => CenterOf(properties.To) - new Vector2(0f, settings.DragOffset * camera.PixelsPerUnit),
                _ => () => CenterOf(properties.To),
            },
            ShadowScreenPos = properties.MaskType == MaskType.NeighboursAndButton
                ? [() => BoxOf(properties.Cell1, hasUnit: true).Join(BoxOf(properties.Cell2, hasUnit: true))]
                : [.. CellsOf(properties).Select(cell => (Func<Box>)(() => BoxOf(
                    cell, hasUnit: properties.HandType == HandType.AnimateFromCellToCell && cell == properties.From)))],
            FollowGraphic = properties.MaskType switch
            {
                MaskType.FromDeckToCell => () => hand.MovingCard ?? Card(),
                MaskType.ScreenButton or MaskType.NeighboursAndButton when marked != null => () => marked.Node.IsActive ? marked.WorldBox : null,
                _ => null,
            },
            Hearts = properties.ShowHeartsArrow ? Heart : null,
            BlockUiAroundRect = properties.UiBlockerType == UiBlockerType.AroundScreenButton
                ? properties.UiBlockerTypeButtonSelector.Find()?.Ref.Button.Node.Rect
                : null,
        };
    }

    /// <summary>
    /// Types without cells of their own give an empty array. NeighboursAndButton never gets here,
    /// because Describe joins its two cells into a single box.
    /// </summary>
    private static Cell[] CellsOf(DialogProperties properties) => properties.MaskType switch
    {
        MaskType.OneCell => [properties.To],
        MaskType.TwoCells => [properties.From, properties.To],
        MaskType.ThreeCells => [properties.Cell1, properties.Cell2, properties.Cell3],
        MaskType.FromDeckToCell => [properties.AnimateFromDeckToCellCoords],
        _ => [],
    };

    /// <summary>Returns the area of the latest card in the hand; null if the hand shows no cards.</summary>
    private Box? Card() => hand.View?.GetContainer(ContainerRole.Cards)?.Instances is [.., var card] ? card.Rect!.WorldBox : null;

    /// <summary>
    /// Takes the first heart of the open HUD; null if the window isn't open or shows no hearts.
    /// </summary>
    private static Box? Heart() =>
        Window.GetWindow(ScreenType.HudNew)?.GetContainer(ContainerRole.PlayerHearts)?.Instances is [var first, ..] ? first.Rect!.WorldBox : null;

    private Vector2 CenterOf(Cell cell) => camera.WorldToScreen(ground.GetNormalViewPosition(cell.Row, cell.Col));

    /// <summary>
    /// Calculates the cell's box on the screen from the slot's corners, which are relative to the
    /// slot's position. With a unit, the box grows to cover both the cell and the unit.
    /// </summary>
    private Box BoxOf(Cell cell, bool hasUnit)
    {
        var slot = ground.Slots[cell.Row, cell.Col];
        var (from, to) = (slot.Corners.LeftBottom, slot.Corners.RightTop);
        var at = ground.SlotPositions[cell.Row, cell.Col];
        var box = new Box(camera.WorldToScreen(at + from), camera.WorldToScreen(at + to));
        if (!hasUnit)
        {
            return box;
        }

        // The unit stands with the middle of its lower edge on the slot's position and shrinks or
        // grows with depth. At scale 1 and position (3, 1), its box goes from (1.8, 1) to (4.2, 3)
        // in world units.
        var size = UnitSize * ground.GetDepthScale(at.Y);
        var corner = at - new Vector2(size.X / 2f, 0f);
        return box.Join(new Box(camera.WorldToScreen(corner), camera.WorldToScreen(corner + size)));
    }
}
