/*
 * Carries out one step of a scripted test in the running game and reports the outcome as text,
 * where null means success. `Run` handles the steps that wait, run commands or raise events, and
 * hands the other types to `TouchElement`, which finds an element of the user interface and reads
 * or changes it at once. A failure takes one of two forms: a returned message, after which
 * `TestifyCase` goes on to the next step, or an exception, which ends the test. Many texts, ids
 * and numbers pass through the alias helpers at the end before they are used.
 */
using System.Globalization;
using System.Numerics;
using Kesh.Client.Battle.Input;
using Kesh.Client.DevTools.Commands;
using Kesh.Client.Ui.Links;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Engine.Tree;

namespace Kesh.Client.DevTools.UiTests;

/// <summary>Runs one step of a scripted test.</summary>
internal sealed class StepActions(TestifyStep step, TestifyDictionary? pairs, CancellationToken stop)
{
    /// <summary>
    /// Looked up anew at each use, so no user is held across steps that reload the game or wipe or
    /// import the user.
    /// </summary>
    private static UserInfo User => ConsoleCommands.Get<UserInfo>();

    /// <summary>
    /// Runs the step. Returns a message if it fails, otherwise null. Some failures throw an exception instead.
    /// </summary>
    public async Task<string?> Run()
    {
        switch (step.Type)
        {
            case StepType.FullReconnect:
                return await Tell(CommandLine.Run(["reload"]));
            case StepType.WaitSeconds:
                // A negative duration becomes 0, so -2 waits no longer than 0 does.
                await Waits.WaitSeconds(Math.Max(0f, step.Seconds), stop);
                return null;
            case StepType.WaitWindowOpened:
                return await TestifyUtils.WaitForWindowOpened(step.WaitScreenType, stop) ? null : $"Window {step.WaitScreenType} did not open";
            case StepType.UserWipe:
                return await Tell(CommandLine.Run(["user_wipe"]));
            case StepType.UserImport:
                return await Tell(CommandLine.Run([$"user_import {Id(step.UserImportPresetId, step.UserImportPresetAlias)}"]));
            case StepType.SetLanguage:
                return await Tell(CommandLine.Run([$"set_language {step.Language.LanguageId}"]));
            case StepType.ExecuteCommand:
                return await Tell(DebugLogConsole.ExecuteCommand(step.ExecuteCommandStr));
            case StepType.WaitForRoundFinished:
                await WaitFor(NetPlayerEvent.RoundFinished);
                return null;
            case StepType.WaitForFightFinished:
                await WaitFor(NetPlayerEvent.BattleFinish);
                return null;
            case StepType.AddCards:
                // With `IsAlias` on, only the alias field counts, and `AddCardsAmount` is ignored.
                // A text such as "5" works there too, because an unknown alias stands for itself.
                var cards = step.IsAlias ? Number(step.AddCardsAmountAlias) : step.AddCardsAmount;
                return await Tell(DebugLogConsole.ExecuteCommand($"add_card {Alias(step.AddCardId)} {cards}"));
            case StepType.AddCurrency:
                var money = ConsoleCommands.Get<Storage>().MoneyTypes[step.MoneySelectInfo.MoneyId];
                // An empty alias falls back to the plain amount even when `IsAlias` is on. With
                // the pair "x" = "250", the alias "x" gives 250.
                await MoneyCommands.CommandChangeCurrency(
                    money.Code, step.IsAlias && step.MoneyAlias.Length > 0 ? Number(step.MoneyAlias) : step.Money, adding: true);
                return null;
            case StepType.SetRating:
                await ProgressCommands.CommandSetRating(step.IsAlias && step.SetRatingAlias.Length > 0 ? Number(step.SetRatingAlias) : step.SetRating);
                return null;
            case StepType.AddOffer:
                return await Tell(DebugLogConsole.ExecuteCommand($"add_offer_by_id {Id(step.AddOfferPresetId, step.AddOfferPresetAlias)}"));
            case StepType.CollectBP:
                return await Tell(DebugLogConsole.ExecuteCommand($"collect_bp_rewards {Id(step.CollectBPPresetId, step.CollectBPPresetAlias)}"));
            case StepType.CollectLeaguesReward:
                return await Tell(DebugLogConsole.ExecuteCommand($"collect_league_rewards {Id(step.LeaguesRewardPresetId, step.LeaguesRewardPresetAlias)}"));
            case StepType.ClosePopups:
                return await Tell(DebugLogConsole.ExecuteCommand("close_all_popups"));
            case StepType.Touch:
                var size = ConsoleCommands.Get<Stage>().Size;
                // Relative coordinates are fractions of the stage: (0.5, 0.25) on a stage of 1000
                // by 800 gives (500, 200).
                var position = step.IsRelativeCoords
                    ? new Vector2(step.TouchXRelative, step.TouchYRelative) * size
                    : new Vector2(step.TouchX, step.TouchY);
                // The step doesn't wait for the duration to pass. A test that needs the touch to
                // be over must wait in a later step.
                Streams.Raise(DebugEvent.AddVirtualTouch, new VirtualTouchInfo(position, step.TouchDuration));
                return null;
            default:
                // A `RunCase` step gets here only if it has no case, since `TestifyCase` runs the
                // others itself. It then passes without doing anything.
                return TouchElement();
        }
    }

    /// <summary>
    /// Passes if equality and `differs` disagree. Equal values give true != false, so null; with
    /// `differs` on they give true != true, so the message "Expected anything but 3 but it is 3".
    /// </summary>
    private static string? Expect<T>(T actual, T expected, bool differs = false)
        where T : IEquatable<T> =>
        actual.Equals(expected) != differs ? null : $"Expected {(differs ? "anything but " : "")}{expected} but it is {actual}";

    private static string OnOff(bool isOn) => isOn ? "On" : "Off";

    /// <summary>
    /// Returns the exception instead of throwing it, so that callers can write `?? throw`. It
    /// leaves `Run` and ends the whole test, unlike a returned message.
    /// </summary>
    private static CommandRefused Missing<T>(ReferenceSelector<T> selector)
        where T : struct, Enum => new($"Not found: {selector}");

    /// <summary>
    /// Handles the steps that need no waiting. How a missing element is reported differs by case:
    /// where a message is returned the later steps still run, and where `Missing` is thrown they
    /// don't.
    /// </summary>
    private string? TouchElement()
    {
        switch (step.Type)
        {
            case StepType.ClickWindowButton:
                return Click();
            case StepType.CheckText:
                if (Window.GetTextInfo(step.CheckTextSelector) is not { } text)
                {
                    return $"Text not found: {step.CheckTextSelector.GetReadableDescription()}";
                }

                // The phrase is looked up before the alias. With a key, it is therefore the
                // phrase's text, not the key, that is searched for among the aliases.
                var phrase = step.CheckTextExpectedByKey ? ConsoleCommands.Get<Storage>().GetPhrase(step.CheckTextExpectedText) : step.CheckTextExpectedText;
                return Expect(text.Ref.Value, Alias(phrase), step.TextNotEqual);
            case StepType.CheckInputText:
                return CheckInput();
            case StepType.SetInputText:
                var input = Window.GetTextInputInfo(step.SetTextInputSelector) ?? throw Missing(step.SetTextInputSelector);
                input.Ref.SetText(Alias(step.SetInputText));
                return null;
            case StepType.CheckImageSprite:
                // An image without a sprite counts as having an empty name. Only `ImageSpriteName`
                // can be an alias; `CheckImageSprite` is compared as it stands.
                return Window.GetImageInfo(step.CheckImageSelector) is { } image
                    ? Expect(
                        image.Ref.Image.Sprite?.Name ?? "", step.CheckImageSpriteByName ? Alias(step.ImageSpriteName) : step.CheckImageSprite, step.NotEqual)
                    : $"Image not found: {step.CheckImageSelector.GetReadableDescription()}";
            case StepType.CheckDropdown:
                var shown = Window.GetDropdownInfo(step.CheckDropdownSelector) ?? throw Missing(step.CheckDropdownSelector);
                // The index is compared as text, so "2" matches index 2 but "02" doesn't.
                return Expect(shown.Ref.Value.ToString(CultureInfo.InvariantCulture), Alias(step.CheckDropdownIndex));
            case StepType.SetDropdown:
                var dropdown = Window.GetDropdownInfo(step.SetDropdownSelector) ?? throw Missing(step.SetDropdownSelector);
                var index = Alias(step.SetDropdownIndex);
                // An empty text selects index 0, "3" selects 3, and a text that isn't a whole
                // number is passed on as `int.MinValue`.
                dropdown.Ref.SetValue(index.Length == 0 ? 0 : int.TryParse(index, CultureInfo.InvariantCulture, out var value) ? value : int.MinValue);
                return null;
            case StepType.CheckToggle:
                var isOn = (Window.GetToggleInfo(step.CheckToggleSelector) ?? throw Missing(step.CheckToggleSelector)).Ref.Toggle.IsOn;
                return Expect(isOn, step.CheckToggleValue);
            case StepType.SetToggle:
                (Window.GetToggleInfo(step.SetToggleSelector) ?? throw Missing(step.SetToggleSelector)).Ref.Toggle.IsOn = step.SetToggleValue;
                return null;
            case StepType.IsPlayingMusic:
                // Compares the user's setting, not what can be heard at the moment.
                return User.IsMusicOn.Value == step.IsPlayingMusic ? null : $"Expected music is: {OnOff(step.IsPlayingMusic)}";
            case StepType.IsPlayingSounds:
                return User.IsSoundOn.Value == step.IsPlayingSounds ? null : $"Expected sounds are: {OnOff(step.IsPlayingSounds)}";
            case StepType.CheckWindowOpened:
                var isOpened = UIController.GetScreenInfo(step.CheckScreenTypeValue) != null;
                // Passes if exactly one of the two is true: the window is open, or it is expected
                // to be closed. An open window that should be closed gives true != true, and so
                // the message.
                return isOpened != step.CheckWindowIsClosed ? null
                    : $"Window {step.CheckScreenTypeValue} expected to be {(step.CheckWindowIsClosed ? "closed" : "opened")} "
                        + $"but it is {(isOpened ? "opened" : "closed")}";
            case StepType.CheckVideoPlayer:
                // With `CheckVideoPlayerExistence` on, finding the player is enough. Otherwise the
                // clip's name is compared, and a player without a clip has an empty name.
                return Window.GetVideoPlayerInfo(step.CheckVideoPlayerSelector) is not { } player
                    ? $"Video player with role {step.CheckVideoPlayerSelector.Role} can not be found in {step.CheckVideoPlayerSelector.Screen}"
                    : step.CheckVideoPlayerExistence ? null : Expect(player.Ref.VideoPlayer.Clip?.Name ?? "", Alias(step.CheckVideoPlayerName));
            case StepType.Scroll:
                var list = (Window.GetScrollerInfo(step.ScrollerSelector) ?? throw Missing(step.ScrollerSelector)).Ref.Scroller;
                // Subtracting 1 makes the value 1 stand for the last row. The cast drops the
                // fraction: 0.5 in a list of 10 rows gives 4.5, so index 4.
                list.JumpToDataIndex((int)(step.ScrollValue * (list.CellCount - 1)));
                return null;
            default:
                return null;
        }
    }

    /// <summary>Clicks the button. Fails if the button doesn't exist, is hidden or is off.</summary>
    private string? Click()
    {
        var selector = step.ClickButtonSelector;
        // The button's id can be an alias, so it is translated separately from the rest of the
        // selector.
        if (Window.GetButtonInfo(selector, Alias(selector.Id)) is not { } button)
        {
            return $"Button not found: {selector.GetReadableDescription()}";
        }

        if (!button.Ref.Button.Node.IsActive || !button.Ref.Button.IsUsable)
        {
            return $"Button is off or hidden: {selector.GetReadableDescription()}";
        }

        button.Ref.Button.Click();
        return null;
    }

    /// <summary>
    /// Checks either the text or its length, never both. When the length is checked, the expected
    /// text and `InputTextNotEqual` play no part.
    /// </summary>
    private string? CheckInput()
    {
        if (Window.GetTextInputInfo(step.CheckTextInputSelector) is not { } input)
        {
            return $"Text input not found: {step.CheckTextInputSelector.GetReadableDescription()}";
        }

        var text = input.Ref.Text;
        // The message names the actual length first: "abc" with an expected length of 4 gives
        // "Expected text len 3 not as expected 4".
        return !step.CheckInputTextLen ? Expect(text, Alias(step.CheckInputExpectedText), step.InputTextNotEqual)
            : text.Length == step.CheckInputTextExpectedLen ? null
            : $"Expected text len {text.Length} not as expected {step.CheckInputTextExpectedLen}";
    }

    /// <summary>
    /// Turns a result of false into a message. An exception from the command isn't caught here, so
    /// it ends the test.
    /// </summary>
    private static async Task<string?> Tell(Task<bool> command) => await command ? null : "The command failed: the log tells why";

    /// <summary>
    /// Listens only from the moment the step starts. An event raised earlier doesn't count, and the
    /// step then waits for the next one or until the test is cancelled.
    /// </summary>
    private async Task WaitFor(NetPlayerEvent message)
    {
        var isHeard = false;
        // Must come before the wait, which watches the flag that this handler sets. `using` ends
        // the subscription even if the wait is cancelled.
        using var heard = Streams.Subscribe(message, () => isHeard = true);
        await Waits.WaitForCondition(() => isHeard, stop);
    }

    /// <summary>
    /// Returns the text unchanged if `IsAlias` is off or the category has no such alias.
    /// </summary>
    private string Alias(string text) => TestifyCase.GetTextOrValueByAlias(step, text, pairs);

    /// <summary>
    /// Uses the number unless `IsAlias` is on. An alias that doesn't lead to a whole number is
    /// logged and gives 0, and the step goes on with that.
    /// </summary>
    private int Id(int id, string alias) => TestifyCase.GetIdByAlias(step, id, alias, pairs);

    /// <summary>
    /// Stricter than `Id`: a text that isn't a whole number throws and so ends the test. "-50" is
    /// accepted, but "1,000" isn't.
    /// </summary>
    private int Number(string alias) => int.Parse(Alias(alias), NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture);
}
