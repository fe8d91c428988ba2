/*
 * Opens the profile, the name editor and the list of portraits from the home screen, and compares
 * what the windows show with the values in User. Names go through the input field sign by sign
 * where its filter matters, and are set at once where only the result counts. Ending the game and
 * starting it again shows which changes were really kept.
 */
using System.Numerics;
using Kesh.Client.Ui.Feedback;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.Ui.Views;
using Kesh.Core.Time;
using Kesh.Engine.Demos;
using Kesh.Engine.Input;
using Kesh.Engine.Ui;

namespace Kesh.Client.Tests.Game;

/// <summary>Uses the player's own profile with its buttons.</summary>
public sealed class ProfileTests : GameFixture
{
    [Fact]
    public void A_players_new_name_and_portrait_remain_after_a_restart()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Open);
        Press(ScreenType.UserProfile, ButtonRole.ChangeName);
        Press(ScreenType.EditProfile, ButtonRole.ChangeName);
        var input = WaitFor(ScreenType.EditProfile).GetTextInput(TextInputRole.Username)!.InputField;
        Assert.True(input.IsFocused);
        // Nineteen signs leave room for just one more, as a name has at most 20.
        input.Text = new string('D', 19);
        // The loop goes through UTF-16 units, so the cat arrives as two halves. These, the accent
        // and the Chinese sign are refused, "i" takes the last place, and both "l" come too late.
        foreach (var sign in "🐱\u0301李ill")
        {
            input.Typed(sign);
        }

        Assert.Equal(new string('D', 19) + "i", input.Text);
        input.Text = "<b>Dill</b>";

        // While the player looks for a portrait, the typed name must stay. They can't choose a portrait that doesn't
        // belong to them.
        var portraits = User.Storage.Avatars.Values
            .OrderByDescending(avatar => User.AvailableAvatarsExpireDates.ContainsKey(avatar.Id)).ThenBy(static avatar => avatar.Ord).ToList();
        // The list is sorted in the order of the window, with the player's own portraits first,
        // because Look finds a portrait by its position. The chosen one differs from the present
        // one, or the change couldn't be seen.
        var portrait = portraits.Find(avatar => avatar.IsBase && avatar != User.Avatar.Value)!;
        Press(ScreenType.EditProfile, ButtonRole.ChangeAvatar);
        Look(at: portraits.FindIndex(static avatar => !avatar.IsBase));
        Press(ScreenType.SelectAvatar, ButtonRole.Select);
        Assert.True(ScreenType.SelectAvatar.IsOpened());
        Look(at: portraits.IndexOf(portrait));
        Press(ScreenType.SelectAvatar, ButtonRole.Select);
        WaitFor(ScreenType.EditProfile);
        Assert.Equal("<b>Dill</b>", input.Text);
        Press(ScreenType.EditProfile, ButtonRole.Exit);
        var profile = WaitFor(ScreenType.UserProfile);
        // The angle brackets are removed but the slash stays, so "<b>Dill</b>" becomes "bDill/b".
        // The input still showed the typed text before the window was left.
        Until(() => User.Nick.Value == "bDill/b", "the name as the server keeps it");
        Assert.Equal("bDill/b", profile.GetText(TextRole.Name)!.Value);

        // The new name contains no letters. It isn't accepted, so the player keeps their old name.
        Press(ScreenType.UserProfile, ButtonRole.ChangeName);
        Press(ScreenType.EditProfile, ButtonRole.ChangeName);
        input.Text = " . ";
        Press(ScreenType.EditProfile, ButtonRole.Exit);
        WaitFor(ScreenType.UserProfile);
        // If the refused name were sent after all, it would have a second to arrive before the
        // restart.
        StepSeconds(1f);

        // The frame is remembered because a new portrait must not change it.
        var frame = User.AvatarFrame.Value!.Id;
        EndGame();
        StartAtHome();
        Assert.Equal(("bDill/b", portrait.Id, frame), (User.Nick.Value, User.Avatar.Value!.Id, User.AvatarFrame.Value!.Id));
        Assert.Empty(Errors);
    }

    [Fact]
    public void The_profile_shows_each_rating_and_the_result_of_all_duels()
    {
        StartAtHome();
        (User.Rating.Value, User.RatingMax.Value, User.SeasonLastRating.Value, User.SeasonBestRating.Value) = (5100, 5200, 5300, 5400);
        (User.WinCount.Value, User.FightsCount.Value, User.FlawlessFightsCount.Value) = (7, 9, 3);
        // The values above all differ, so a number in the wrong place would be noticed.
        ScreenType.UserProfile.Open();
        var profile = WaitFor(ScreenType.UserProfile);
        TextRole[] ratings = [TextRole.Rating, TextRole.MaxRating, TextRole.LastRating, TextRole.BestRating];
        Assert.Equal("5,100 5,200 5,300 5,400", Read(ratings));
        // Of 9 duels, 7 were won, which leaves 2 defeats. 7 / 9 is 77.8 %, shown as 78%.
        Assert.Equal("7 2 78% 3", Read(TextRole.WinCount, TextRole.DefeatCount, TextRole.PlayerWinRate, TextRole.LegendaryWinCount));

        // During the first season, there are no earlier ratings.
        (User.SeasonLastRating.Value, User.SeasonBestRating.Value) = (0, 0);
        // Both seasonal texts fall back to the present rating of 5,100, not to the highest one of
        // 5,200. The window is still open, so it must follow the changed values.
        Assert.Equal("5,100 5,200 5,100 5,100", Read(ratings));

        string Read(params TextRole[] roles) => string.Join(' ', roles.Select(role => profile.GetText(role)!.Value));
    }

    /// <summary>The button ends the typing that it began, although a click beside the input also ends it.</summary>
    [Fact]
    public void What_the_player_types_replaces_the_old_name()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Open);
        Press(ScreenType.UserProfile, ButtonRole.ChangeName);
        var input = WaitFor(ScreenType.EditProfile).GetTextInput(TextInputRole.Username)!.InputField;
        var old = User.Nick.Value;
        // Escape after deleting everything brings the old name back.
        Rename("", Key.Escape);
        Assert.Equal((old, false), (input.Text, input.IsEditable));
        Rename(" ", Key.Enter);
        Assert.Equal((old, false), (input.Text, input.IsEditable));
        // Without a key, a second press of the same button ends the typing and keeps the text.
        Rename("Dill", end: null);
        Assert.Equal(("Dill", false), (input.Text, input.IsEditable));

        // The player changes their mind twice, and closes the game without leaving the window.
        Rename(old, Key.Enter);
        Assert.Equal((old, old), (input.Text, User.Nick.Value));
        Rename("Dill", Key.Enter);
        // An empty name falls back to the latest name, "Dill", and not to the one from the
        // beginning of the test.
        Rename(" ", Key.Enter);
        Assert.Equal(("Dill", "Dill"), (input.Text, User.Nick.Value));
        StepSeconds(1f);
        EndGame();
        StartAtHome();
        Assert.Equal("Dill", User.Nick.Value);

        // Needs the open EditProfile window and an input that isn't being edited, because the
        // button would otherwise end the typing.
        void Rename(string name, Key? end)
        {
            Press(ScreenType.EditProfile, ButtonRole.ChangeName);
            // One stroke must clear the whole name, so the name has to be selected when the typing
            // begins.
            Strike(Key.Delete);
            foreach (var sign in name)
            {
                input.Typed(sign);
            }

            if (end is { } key)
            {
                Strike(key);
            }
            else
            {
                Press(ScreenType.EditProfile, ButtonRole.ChangeName);
            }
        }
    }

    [Fact]
    public void A_click_on_the_name_begins_the_typing_and_a_refused_name_says_why()
    {
        StartAtHome();
        Press(ScreenType.Home, ButtonRole.Open);
        Press(ScreenType.UserProfile, ButtonRole.ChangeName);
        var input = WaitFor(ScreenType.EditProfile).GetTextInput(TextInputRole.Username)!.InputField;
        // The pause separates this click from the press that opened the window, as a click that
        // follows too soon counts as part of a double click.
        StepSeconds(0.6f);
        var click = new ScriptedHand(Stage).Click(input.Node);
        Until(() => click.IsCompleted, "a click on the name");
        Assert.True(input.IsFocused);

        // A name without letters and digits is dropped silently.
        var name = input.Text;
        // The sign must replace the selected name. If it were added at the end, the name would
        // still contain letters and wouldn't be dropped.
        input.Typed('!');
        Strike(Key.Enter);
        Assert.Equal((name, 0), (input.Text, FindNotices().Count));
        Press(ScreenType.EditProfile, ButtonRole.ChangeName);
        input.Typed('李');
        Expect("Edit_name_sign");
        // Ends the typing, so that the next press of the button begins it anew.
        Strike(Key.Enter);
        Press(ScreenType.EditProfile, ButtonRole.ChangeName);
        // The first 20 signs fit, and the 21st is refused with a notice.
        foreach (var sign in new string('D', 21))
        {
            input.Typed(sign);
        }

        Expect("Edit_name_long");
        Assert.Equal(new string('D', 20), input.Text);

        // Exactly one notice may be visible, so the notice about the sign must be gone when the
        // one about the length is checked.
        void Expect(string phrase) => Assert.Equal(
            User.Storage.GetPhrase(phrase), Assert.Single(FindNotices()).Node.Get<ReferenceView>()!.GetText(TextRole.Title)!.Value);

        List<Notice> FindNotices()
        {
            var notices = new List<Notice>();
            Stage.Root.GetAllInChildren(notices);
            // Notices that have faded out can still be in the tree, and are left out. One without
            // an AlphaGroup counts as visible, since null isn't equal to 0.
            notices.RemoveAll(static notice => notice.Node.Get<AlphaGroup>()?.Alpha == 0f);
            return notices;
        }
    }

    [Fact]
    public void An_avatar_may_expire_just_before_the_player_opens_the_list_of_avatars()
    {
        StartAtHome();
        var own = User.Avatar.Value!;
        var lent = User.Storage.Avatars.Values.First(avatar => avatar != own);
        // This is the portrait that the player must get back when the lent one expires.
        User.LastAvatar.Value = own;
        // The time of expiry is the present moment, so it has been reached when the window opens.
        User.AvailableAvatarsExpireDates[lent.Id] = Get<ServerTime>().UtcNow;
        User.Avatar.Value = lent;
        ScreenType.SelectAvatar.Open();
        // The list must still be complete, although the portrait changes while the window opens.
        Assert.Equal(User.Storage.Avatars.Count, WaitFor(ScreenType.SelectAvatar).GetContainer(ContainerRole.Items)!.Instances.Count);
        Assert.Equal(own, User.Avatar.Value);
        Assert.Empty(Errors);
    }

    /// <summary>
    /// The first click opens a window. The second click is beside this window, and must not close it. Only a later
    /// click does.
    /// </summary>
    [Fact]
    public void A_double_click_opens_a_window_and_leaves_it_open()
    {
        StartAtHome();
        var portrait = WaitFor(ScreenType.Home).GetButton(ButtonRole.Open)!;
        Press(ScreenType.Home, ButtonRole.Open);
        // No time passes between the two clicks, unlike before the third one, which comes 0.6
        // seconds later and closes the window.
        Click(portrait, ButtonRole.Open);
        Assert.True(ScreenType.UserProfile.IsOpened());
        StepSeconds(0.6f);
        Click(portrait, ButtonRole.Open);
        WaitFor(ScreenType.Home);
        Assert.False(ScreenType.UserProfile.IsOpened());
    }

    /// <summary>
    /// Marks the portrait at a position in the list. The choice only takes effect when the test
    /// then presses the window's own Select button, which has the same role as the button of the
    /// item.
    /// </summary>
    private void Look(int at)
    {
        var item = WaitFor(ScreenType.SelectAvatar).GetContainer(ContainerRole.Items)!.Instances[at];
        StepSeconds(0.5f);
        Click(item.Get<ReferenceView>()!.GetButton(ButtonRole.Select)!, ButtonRole.Select);
    }
}
