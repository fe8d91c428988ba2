using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

public sealed class GetCommunityRewardCommand(int communityId)
    : GameCommandBase("getCommunityReward", ("communityId", communityId));

public sealed class VisitCommunityCommand(int communityId)
    : GameCommandBase("visitCommunity", ("communityId", communityId));

/// <param name="value">Number of stars that the player gave.</param>
public sealed class AppRateSetCommand(int value) : GameCommandBase("appRateSet", ("value", value));

public sealed class AppRateShowCommand() : GameCommandBase("appRateShow");

/// <param name="source">
/// What the video was watched for, such as "chest" or "PVP". The server chooses the reward by this name, and gives
/// nothing for a name that it doesn't know.
/// </param>
/// <param name="status">
/// 0: error; 1: no video was available; 2: the player closed it early; 3: the player gets the reward.
/// </param>
/// <param name="parameters">What else the server needs for the reward, or null.</param>
public sealed class VideoViewedCommand(
    string source, int status, IReadOnlyDictionary<string, object>? parameters = null)
    : GameCommandWithWaitingWindow(
        "videoViewed", ("source", source), ("status", status), ("params", Amf.Parse(parameters)));

public sealed class VideoClaimRewardCommand() : GameCommandBase("videoChestBonusOpen");

public sealed class VideoPlacementNotAvailCommand(string placement)
    : GameCommandBase("videoPlacementNotAvail", ("placement", placement));

public sealed class ClientUserEventCommand(string action, string value, string? param = null)
    : GameCommandBase("clientUserEvent", ("action", action), ("value", value), ("param", Amf.Parse(param)));
