using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Adventure;

namespace Kesh.Client.Records;

/// <summary>Fills views with the modifiers of an adventure run.</summary>
public static class ModifierRecords
{
    /// <summary>Shows an icon for each modifier. A click on it opens a window that explains the modifier.</summary>
    public static void FillWithModifiers(this ContainerView container, IEnumerable<ModifierData> modifiers) =>
        container.FillWithItems(modifiers, (view, modifier) =>
        {
            view.SetImage(ImageRole.Icon, modifier.Icon);
            view.OnClick(ButtonRole.Select, () => new BattleBonusInfoContext(modifier, view.GetButton(ButtonRole.Select)!.Button.Node.Rect!).Open());
        });
}
