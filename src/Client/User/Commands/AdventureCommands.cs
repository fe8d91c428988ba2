namespace Kesh.Client.User.Commands;

/// <param name="itemId">The treasure map that the player uses, or 0.</param>
public sealed class AdventureStartCommand(int itemId) : GameCommandBase("adventureStart", ("itemId", itemId));

public sealed class AdventureCloseCommand() : GameCommandBase("adventureClose");

public sealed class AdventureDeckRerollCommand() : GameCommandWithWaitingWindow("adventureDeckReroll");

/// <param name="points">Number of points that the reward needs.</param>
public sealed class AdventureCollectRewardCommand(int adventureId, int points)
    : GameCommandBase("adventureCollectReward", ("adventureId", adventureId), ("points", points));

public sealed class AdventureFinishQuestCommand(int adventureId, int stage, int taskId)
    : GameCommandBase("adventureFinishQuest", ("adventureId", adventureId), ("stage", stage), ("taskId", taskId));
