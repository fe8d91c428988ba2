using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Records;

public static class HeartViews
{
    /// <summary>One heart for each life that there could be, the lost ones empty.</summary>
    public static void FillHearts(this ContainerView hearts, int lives, int fullLives)
    {
        hearts.Clear();
        for (var i = 0; i < fullLives; i++)
        {
            hearts.AddReferenceView().SetState(i < lives ? StateRole.Active : StateRole.Inactive);
        }
    }
}
