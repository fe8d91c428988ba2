using Kesh.Core.Amf3;

namespace Kesh.Client.User.Commands;

public sealed class SetUserSettingsCommand(bool isMusicOn, bool isSoundOn, string name, string lang)
    : GameCommandBase(
        "setUserSettings",
        ("isMusicOn", isMusicOn ? 1 : 0), ("isSoundOn", isSoundOn ? 1 : 0), ("name", name), ("lang", lang))
{
    /// <summary>Creates the command with the player's current settings.</summary>
    public SetUserSettingsCommand(UserInfo user)
        : this(user.IsMusicOn.Value, user.IsSoundOn.Value, user.Nick.Value, user.PrefsData.Lang ?? "en")
    {
    }
}

/// <param name="deckIndex">Index of the deck, from 0. The server counts from 1.</param>
/// <param name="cardIds">The cards in the order of the deck's slots.</param>
public sealed class SetUserDeckCommand(int deckIndex, IReadOnlyList<int> cardIds)
    : GameCommandBase("setUserDeck", ("deckIndex", deckIndex + 1), ("deck", Amf.Parse(cardIds)));

/// <param name="slotIndex">Index of the slot, from 0. The server counts from 1.</param>
public sealed class EmojiSetSlotCommand(int emojiId, int slotIndex)
    : GameCommandBase("emojiSetSlot", ("emojiId", emojiId), ("slotId", slotIndex + 1));

public sealed class SetAvatarCommand(int avatarId) : GameCommandBase("avatarSet", ("avatarId", avatarId));

public sealed class SetAvatarFrameCommand(int avatarFrameId)
    : GameCommandBase("avatarFrameSet", ("avatarFrameId", avatarFrameId));

public sealed class SetValueCommand(string key, string value)
    : GameCommandBase("setValue", ("key", key), ("value", value));

public sealed class GetUserInfoCommand(int userId) : GameCommandBase("getUserInfo", ("userId", userId));

/// <param name="name">
/// Name of the step: the phase's name, followed by the dialog's name or "battleFinish". Quests can ask for a dialog's
/// step by this name.
/// </param>
public sealed class TutorialStepCompleteCommand(string name) : GameCommandBase("tutorialStepComplete", ("name", name));

public sealed class AccountDeleteCommand() : GameCommandBase("accountDelete");

public sealed class AccountUndeleteCommand() : GameCommandBase("accountUndelete");
