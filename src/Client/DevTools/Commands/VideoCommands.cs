using Kesh.Client.Platform.Phone;

namespace Kesh.Client.DevTools.Commands;

/// <summary>Decide how rewarded videos go.</summary>
internal static class VideoCommands
{
    public static void Register()
    {
        ConsoleCommands.Add("set_video_avail", "set video ad avail 0/1", static (int isAvailable) =>
        {
            ConsoleCommands.Get<AppContext>().IsAdAvail.Value = isAvailable != 0;
        });
        ConsoleCommands.Add(
            "video", $"how the next videos go: {string.Join(", ", Enum.GetNames<VideoCourse>())}", static (string course) =>
            {
                ConsoleCommands.Get<PhoneVideos>().Course = Enum.Parse<VideoCourse>(course, ignoreCase: true);
            });
    }
}
