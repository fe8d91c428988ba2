using Kesh.Client.Foundation.Assets;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Content.Economy;
using Kesh.Core.Text;
using Kesh.Engine.Drawing;

namespace Kesh.Client.Records;

/// <summary>Shows leagues in views.</summary>
public static class LeagueRecords
{
    /// <summary>
    /// Shows the special cells that the league's battlefields can have. A click on a cell opens a bubble that explains
    /// it.
    /// </summary>
    /// <param name="phrase">Key of the bubble's text.</param>
    public static void FillWithSpecialCells(this ContainerView container, Leagues league, string phrase = "SpecialCellInfoText") =>
        container.FillWithItems((league.SpecialCellsOptions?.ViewCells ?? []).Select(id => league.Storage.SpecialCells[id]), (view, cell) =>
        {
            view.SetImage(ImageRole.Icon, cell.Icon);
            view.OnClick(ButtonRole.Info, () => new SimpleInfoBubbleContext
            {
                Icon = ResourceManagerExt.LoadResource<Sprite>(cell.Icon),
                Text = league.Storage.GetPhrase(phrase).F(cell.Title, cell.Description),
                Anchor = view.GetObject(ObjectRole.Bubble)!.Rect,
                InCenter = true,
            }.Open());
        });
}
