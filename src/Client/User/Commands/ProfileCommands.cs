using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

public sealed class SetUserSettingsCommand(bool isMusicOn, bool isSoundOn, string name, string lang)
    : GameCommandBase(
        "setUserSettings",
        ("isMusicOn", isMusicOn ? 1 : 0), ("isSoundOn", isSoundOn ? 1 : 0), ("name", name), ("lang", lang))
{
    /// <summary>As the player has set them now.</summary>
    public SetUserSettingsCommand(UserInfo user)
        : this(user.IsMusicOn.Value, user.IsSoundOn.Value, user.Nick.Value, user.PrefsData.Lang ?? "en")
    {
    }
}

/// <param name="deckIndex">Counted from 0; from 1 on the wire.</param>
/// <param name="cardIds">In the deck's order.</param>
public sealed class SetUserDeckCommand(int deckIndex, IReadOnlyList<int> cardIds)
    : GameCommandBase("setUserDeck", ("deckIndex", deckIndex + 1), ("deck", Amf.Parse(cardIds)));

/// <param name="emojiId">The emoji.</param>
/// <param name="slotIndex">Counted from 0; from 1 on the wire.</param>
public sealed class EmojiSetSlotCommand(int emojiId, int slotIndex)
    : GameCommandBase("emojiSetSlot", ("emojiId", emojiId), ("slotId", slotIndex + 1));

public sealed class SetAvatarCommand(int avatarId) : GameCommandBase("avatarSet", ("avatarId", avatarId));

public sealed class SetAvatarFrameCommand(int avatarFrameId)
    : GameCommandBase("avatarFrameSet", ("avatarFrameId", avatarFrameId));

public sealed class SetValueCommand(string key, string value)
    : GameCommandBase("setValue", ("key", key), ("value", value));

public sealed class GetUserInfoCommand(int userId) : GameCommandBase("getUserInfo", ("userId", userId));

/// <param name="name">What the statistics call the step.</param>
public sealed class TutorialStepCompleteCommand(string name) : GameCommandBase("tutorialStepComplete", ("name", name));

public sealed class AccountDeleteCommand() : GameCommandBase("accountDelete");

public sealed class AccountUndeleteCommand() : GameCommandBase("accountUndelete");
