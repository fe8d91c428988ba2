/*
 * Plays one game from a newcomer to a player among the best, and photographs the windows about
 * people on the way. Draw makes the sheet, changes the player between the steps and saves the
 * pictures at the end. The methods it calls share that game, so a rating, a name or a window left
 * open carries over into the pictures that follow. Several states are set by hand, with SetState
 * or by writing to the player's data, instead of being reached by playing.
 */
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Features.Settings;
using Kesh.Client.Platform.Phone;
using Kesh.Client.Platform.Social;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Client.User;

namespace Kesh.Ui.Tool;

/// <summary>Takes pictures of profiles, rankings, settings, accounts, communities and requests for feedback.</summary>
internal sealed class PeopleSheet(int width, int height, string language) : GameSheet(width, height, language)
{
    private const string LongName = "Гуся Щавелевна Кнедл";
    /// <summary>
    /// W is among the widest letters of a proportional font, so this name tests how much room the
    /// fields have, while LongName is a natural name with spaces and Cyrillic letters.
    /// </summary>
    private const string WidestName = "WWWWWWWWWWWWWWWWWWWW";

    public static void Draw(string picture, string language, int width, int height)
    {
        using var sheet = new PeopleSheet(width, height, language);
        sheet.Show(ScreenType.UserProfile, null, "a newcomer");
        sheet.DrawBest("a newcomer's place");
        // The newcomer's pictures must be taken before this, because the rating isn't set back
        // afterwards.
        sheet.Run("set_rating 4800");

        // The player has reached a new league, so an offer opens by itself. Wait for it, then close it.
        sheet.Painted.Game.Step(3f);
        UIController.GoBackToScreen(ScreenType.Home);
        (sheet.User.Nick.Value, sheet.User.WinCount.Value, sheet.User.FightsCount.Value) = (LongName, 12345, 23456);
        sheet.DrawProfile();
        sheet.DrawBest("among the best");
        sheet.User.Nick.Value = WidestName;
        sheet.Show(ScreenType.UserProfile, null, "the widest name");
        sheet.DrawBest("the widest name among the best");
        // The name belongs to the shared player, so without this line the settings would be
        // photographed with the widest name too.
        sheet.User.Nick.Value = LongName;
        sheet.DrawSettings();
        sheet.DrawAccounts();
        sheet.DrawOpinions();
        sheet.Save(picture);
    }

    private void DrawProfile()
    {
        Show(ScreenType.UserProfile, null, "the player");
        ScreenType.EditProfile.Open();
        Take("who he is");
        Press(ScreenType.EditProfile, ButtonRole.ChangeName);
        Take("a new name");
        ScreenType.EditProfile.Close();
        foreach (var screen in new[] { ScreenType.SelectAvatar, ScreenType.SelectFrame })
        {
            screen.Open();
            Take($"{screen}");
            var items = Window.GetWindow(screen)!.GetContainer(ContainerRole.Items)!.Instances;
            // Selects the last item in the container, which must not be empty. The labels are true
            // only while that item is one the player doesn't own. The press below then uses the
            // window's own button, not the item's.
            items[^1].Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
            Take("one that isn't his");
            Press(screen, ButtonRole.Select);
            Take("and can't be taken");
            screen.Close();
        }
    }

    /// <summary>
    /// Photographs the ranking, the player's own place in it, a profile, the last season and the
    /// rewards. The rows arrive some time after the window opens, so the method waits for them
    /// before it takes a picture or clicks a cell. It reads the current player's rating and name,
    /// which is why Draw calls it again after changing them.
    /// </summary>
    private void DrawBest(string label)
    {
        ScreenType.Leaders.Open();
        var list = Window.GetWindow(ScreenType.Leaders)!.GetScroller(ScrollerRole.Items)!;
        Painted.Game.Until(() => list.Data.Count > 0, "the list");
        Take(label);
        Press(ScreenType.Leaders, ButtonRole.GoToCurrentUserButton);
        Take("where he stands");
        TakeFirst("somebody on the list");
        Press(ScreenType.Leaders, ButtonRole.Info);
        Painted.Game.Until(() => list.Data.Count > 0, "the last season's list");
        Take("the last season");
        TakeFirst("its best player");
        // The ranking has rows by now, so an empty one is made by hand: the data is cleared first,
        // then the reload removes the rows, and the state shows what the window says instead.
        list.Clear();
        list.ReloadData();
        _ = Window.GetWindow(ScreenType.Leaders)!.SetState(StateRole.Empty);
        Take("nobody");
        ScreenType.Leaders.Close();
        Show(ScreenType.LeadersRewardsList, null, "what the places bring");

        // Opens the profile behind the first cell that is shown at the moment, which depends on
        // how far the list is scrolled and needn't be the first row of the data. The profile is
        // closed at the end, because the next call's wait would otherwise be met at once by the
        // old one.
        void TakeFirst(string whose)
        {
            list.Scroller.ShownCells[0].Node.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!.Button.Click();
            Painted.Game.Until(() => ScreenType.UserProfile.IsOpened(), "the profile");
            Take(whose);
            ScreenType.UserProfile.Close();
        }
    }

    private void DrawSettings()
    {
        ScreenType.Settings.Open();
        Take("settings");
        Press(ScreenType.Settings, ButtonRole.Copy);
        Take("his number is copied", 0.4f);
        _ = Window.GetWindow(ScreenType.Settings)!.SetState(StateRole.UserPreferenceShare);
        Press(ScreenType.Settings, ButtonRole.DeleteAccount);
        Take("he wants to be deleted");
        Press(ScreenType.PopupDeleteAccount, ButtonRole.DeleteAccount);
        // DateTime.MinValue means that no deletion is planned. The picture has to wait until the
        // request has given the player a later time.
        Painted.Game.Until(() => User.AccountDeletionTime > DateTime.MinValue, "the deletion");
        Take("with time to think it over");
        Press(ScreenType.Settings, ButtonRole.CancelAccountDeletion);
        Take("he thinks it over");
        // Closes the question without answering it, so the deletion is still planned when the next
        // line marks it as started.
        ScreenType.PopupCancelAccountDeletion.Close();
        User.KeyValue[UserInfo.ACCOUNT_DELETE_START_KEY] = "1";
        Take("too late");
        ScreenType.Settings.Close();
        Show(ScreenType.LanguageSelection, null, "languages");
        ScreenType.Community.Open();
        Take("neighbours");
        var ids = User.Storage.Communities.Keys.Order().ToList();
        foreach (var id in ids)
        {
            // The last community in order gets the taken reward and the others a ready one, so
            // both kinds are in one picture. With the ids 1, 2 and 3, the first two are ready and
            // 3 is taken. Without communities the loop doesn't run, so ids[^1] isn't read.
            User.CommunitiesStatuses[id] = id == ids[^1] ? CommunityRewardStatus.Taken : CommunityRewardStatus.Ready;
        }

        ScreenType.Community.Open();
        Take("neighbours he knows");
        ScreenType.Community.Close();
    }

    private void DrawAccounts()
    {
        ScreenType.PhoneSignIn.Open();
        var window = Window.GetWindow(ScreenType.PhoneSignIn)!;
        // The states are set directly, so no phone number or code is needed to see them.
        foreach (var state in new[] { StateRole.Choice, StateRole.EnterCode, StateRole.New, StateRole.Loading })
        {
            _ = window.SetState(state);
            Take($"signing in: {state}");
        }

        ScreenType.PhoneSignIn.Close();
        ScreenType.AccountSelect.Open(new AccountSelectWindow.Context
        {
            SocialUserInfo = new SocialUserInfo
            {
                UserId = 1, Nick = "Миссис Брокколи-Баклажан", CastleLevel = 12, Rating = 12345, RegisterTime = 1_700_000_000
            },
            SocialNet = SocialNets.Brennic,
        });
        Take("who plays here");
        foreach (var button in new[] { ButtonRole.Left, ButtonRole.Right })
        {
            Press(ScreenType.AccountSelect, button);
            Take($"the one on the {button}");
            // The question opened by one button must be gone before the other button is pressed in
            // the window below it.
            ScreenType.PopupTwoOptions.Close();
        }

        ScreenType.AccountSelect.Close();
        Show(ScreenType.PopupTwoOptions, new TwoOptionsWindow.Context { StateRole = StateRole.SocialLogOut, SocNet = SocialNets.Brennic }, "logging out");
    }

    private void DrawOpinions()
    {
        Show(ScreenType.PopupLike, null, "does he like it");
        ScreenType.PopupRateUs.Open();
        Take("no star yet");
        Press(ScreenType.PopupRateUs, ButtonRole.Star3);
        Take("three stars");
        ScreenType.PopupRateUs.Close();
        Show(ScreenType.PopupReview, null, "what is missing");
        // Goes through the enum's values, so a new topic gets its picture without a change here.
        // The pages receive a callback that does nothing.
        foreach (var topic in Enum.GetValues<PhonePageTopic>())
        {
            Show(ScreenType.PhonePage, new PageContext(topic, static () => { }), $"{topic}");
        }
    }

    /// <summary>
    /// Clicks a button by calling it directly, without the scripted hand that PaintedGame.Touch
    /// uses. The window must exist and have a button of this role, otherwise the call throws. The
    /// 0.2 simulated seconds afterwards let the game react before the caller takes a picture or
    /// presses again.
    /// </summary>
    private void Press(ScreenType screen, ButtonRole role)
    {
        Window.GetWindow(screen)!.GetButton(role)!.Button.Click();
        Painted.Game.Step(0.2f);
    }
}
