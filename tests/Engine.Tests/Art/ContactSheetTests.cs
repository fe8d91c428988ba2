/*
 * The test gives ContactSheet a folder with one broken and one sound SVG. Drawings must return a
 * single fault that starts with the broken file's path, and the sheet must still be written, so
 * one bad drawing doesn't cost the others.
 */
using Kesh.Art.Tool;

namespace Kesh.Engine.Tests.Art;

public class ContactSheetTests
{
    [Fact]
    public void A_drawing_that_cant_be_read_is_reported_and_the_others_are_still_drawn()
    {
        var folder = Directory.CreateTempSubdirectory().FullName;
        try
        {
            var (broken, picture) = (Path.Combine(folder, "broken.svg"), Path.Combine(folder, "sheet.png"));
            File.WriteAllText(broken, "<svg");
            File.WriteAllText(Path.Combine(folder, "fine.svg"), """<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"><path d="M0 0h9v9z"/></svg>""");

            var fault = Assert.Single(new ContactSheet(folder).Drawings(picture));

            Assert.StartsWith($"{broken}: ", fault);
            Assert.True(File.Exists(picture));
        }
        finally
        {
            Directory.Delete(folder, recursive: true);
        }
    }
}
