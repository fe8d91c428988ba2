/*
 * Gives faulty style files to the loader behind Show and to ScreenCheck, and expects both to name
 * the same mistake with its file and line. The loader reads from Files and puts the message into a
 * label of the window, while the check reads real files from a temporary folder and returns a
 * list.
 */
using Kesh.Client.Ui.Tools;
using Kesh.Engine.Ui;
using Kesh.Testing;

namespace Kesh.Client.Tests.Ui;

public class StyleTests : ScreenFixture
{
    [Theory]
    [InlineData("<style>\n<color role='Mustard' value='#c98a1b'/></style>", "style.xml:2: ColorRole has no Mustard")]
    [InlineData("<style>\n<color role='Beige' value='beige'/></style>", "style.xml:2: \"beige\" is no colour")]
    [InlineData("<style>\n<color value='#c98a1b'/></style>", "style.xml:2: <color> needs role=\"…\"")]
    [InlineData("<style>\n<font name='h1' face='Robot'/></style>", "style.xml:2: there is no font file Robot")]
    [InlineData("<style>\n<font name='h1'/>\n<font name='h1'/></style>", "style.xml:3: there is already a font \"h1\"")]
    [InlineData("<style>\n<material name='white'/>\n<material name='white'/></style>", "style.xml:3: there is already a material \"white\"")]
    [InlineData("<style>\n<font name='h1'></style>", "style.xml:2: The 'font' start tag")]
    [InlineData("<screens/>", "style.xml:1: this file holds a <style>, not a <screens>")]
    public void Windows_and_their_check_name_the_mistake_in_the_file_of_styles(string style, string problem)
    {
        const string window = "<window><text font='h1' text='9'/></window>";
        Files["style.xml"] = style;
        // The same window is shown twice, because the message must also appear when the styles
        // have already failed once.
        foreach (var item in (string[])[window, window])
        {
            Assert.StartsWith(problem, Show(item).GetInChildren<Label>()!.Text);
        }

        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            File.WriteAllText(Path.Combine(folder, "style.xml"), style);
            File.WriteAllText(Path.Combine(folder, "first.xml"), window);
            File.WriteAllText(Path.Combine(folder, "second.xml"), window);
            using var log = new CapturedLog();
            // Two windows use the faulty styles, but the mistake may be listed just once.
            Assert.StartsWith(problem, Assert.Single(new ScreenCheck(folder, folder).Run()));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
