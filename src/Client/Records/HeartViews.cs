using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Views;

namespace Kesh.Client.Records;

public static class HeartViews
{
    /// <summary>Shows one heart for each possible life. Hearts of lost lives are empty.</summary>
    public static void FillHearts(this ContainerView hearts, int lives, int fullLives)
    {
        hearts.Clear();
        for (var i = 0; i < fullLives; i++)
        {
            hearts.AddReferenceView().SetState(i < lives ? StateRole.Active : StateRole.Inactive);
        }
    }
}
