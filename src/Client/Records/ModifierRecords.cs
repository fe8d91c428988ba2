using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;
using Kesh.Client.User.Adventure;

namespace Kesh.Client.Records;

/// <summary>How the modifiers of a run show in views.</summary>
public static class ModifierRecords
{
    /// <summary>A row of icons, which explain themselves when they are touched.</summary>
    public static void FillWithModifiers(this ContainerView container, IEnumerable<ModifierData> modifiers) =>
        container.FillWithItems(modifiers, (view, modifier) =>
        {
            view.SetImage(ImageRole.Icon, modifier.Modifier.Icon);
            view.OnClick(ButtonRole.Select, () => new BattleBonusInfoContext(modifier, view.GetButton(ButtonRole.Select)!.Button.Node.Rect!).Open());
        });
}
