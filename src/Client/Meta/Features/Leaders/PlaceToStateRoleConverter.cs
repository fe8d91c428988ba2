using Kesh.Client.Ui.Roles;

namespace Kesh.Client.Meta.Features.Leaders;

/// <summary>
/// Finds the state in which a view shows a place on the leaderboard. Each of the first three places has its own state.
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
