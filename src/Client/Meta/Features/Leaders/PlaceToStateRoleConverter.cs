using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>The first three have medals.</summary>
public static class PlaceToStateRoleConverter
{
    public static StateRole Convert(int place) => place switch
    {
        1 => StateRole.FirstPlace,
        2 => StateRole.SecondPlace,
        3 => StateRole.ThirdPlace,
        _ => StateRole.Normal,
    };
}
