namespace Kesh.Client.User;

/// <summary>State of the reward for visiting one of the game's communities.</summary>
public enum CommunityRewardStatus
{
    New = 0,
    Ready = 2,
    Taken = 3,
}
