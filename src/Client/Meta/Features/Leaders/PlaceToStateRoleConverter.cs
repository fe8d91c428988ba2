using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>
/// Returns the state in which a view shows the medal for a place on the leaderboard. Only the first three places have a
/// medal. For all others, this is the normal state.
/// </summary>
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
