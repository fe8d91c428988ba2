using Kesh.Art.Tool;

const string usage = """
    sheet FOLDER PICTURE.png               every drawing of a folder, and in grey at 60 pixels
    sheet FOLDER PICTURE.png ANIMATION …   these animations of every skeleton as strips of frames
    """;

if (args is not ["sheet", var folder, var picture, .. var animations])
{
    Console.Error.WriteLine(usage);
    return 2;
}

var sheet = new ContactSheet(folder);
var faults = animations.Length == 0 ? sheet.Drawings(picture) : sheet.Animations(picture, animations);
foreach (var fault in faults)
{
    Console.Error.WriteLine(fault);
}

return faults.Count == 0 ? 0 : 1;
