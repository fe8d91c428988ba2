/*
 * Registers console commands that set whether videos are available, play one through the event
 * PlayVideoAd, and choose how the next ones go.
 */
using Kesh.Client.Platform.Ads;
using Kesh.Client.Platform.Phone;
using Kesh.Core.Events;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Commands that control rewarded videos.</summary>
internal static class VideoCommands
{
    public static void Register()
    {
        ConsoleCommands.Add("set_video_avail", "set video ad avail 0/1", static (int isAvailable) =>
        {
            // Anything but 0 counts as available, so 2 works like 1.
            ConsoleCommands.Get<AppContext>().IsAdAvail.Value = isAvailable != 0;
        });
        ConsoleCommands.Add(
            "show_ad", "show a rewarded video", static () => Streams.Raise(UiEvent.PlayVideoAd, new VideoAdContext()),
            ConsoleCategory.Screens, ConsoleSection.Screen);
        ConsoleCommands.Add(
            "video", $"how the next videos go: {string.Join(", ", Enum.GetNames<VideoCourse>())}", static (string course) =>
            {
                // TryParse also accepts numbers that no member has, so IsDefined has to check the
                // result. A refusal is thrown before the assignment and leaves the earlier course
                // in place.
                ConsoleCommands.Get<PhoneVideos>().Course = Enum.TryParse<VideoCourse>(course, ignoreCase: true, out var known) && Enum.IsDefined(known)
                    ? known
                    : throw new CommandRefused($"Videos can't go \"{course}\"");
            });
    }
}
