using Kesh.Art.Tool;

const string usage = """
    sheet FOLDER PICTURE.png               every drawing of a folder, and in grey at 60 pixels
    sheet FOLDER PICTURE.png ANIMATION …   these animations of every skeleton as strips of frames
    strip NAME.skel.json PICTURE.png       every animation of one skeleton
    sounds FOLDER [NAME …]                 every sound, or these, as WAV files, with their lengths and loudness
    lengths ART FILE.json                  how long the animations of all fighters last, for the fights
    """;

IReadOnlyList<string> faults;
switch (args)
{
    case ["sheet", var folder, var picture]:
        faults = new ContactSheet(folder).Drawings(picture);
        break;
    case ["sheet", var folder, var picture, .. var animations]:
        faults = new ContactSheet(folder).Animations(picture, animations);
        break;
    case ["strip", var file, var picture, .. var animations]:
        faults = FigureStrip.Draw(file, picture, animations);
        break;
    case ["sounds", var folder, .. var names]:
        faults = SoundSheet.Write(folder, names);
        break;
    case ["lengths", var art, var file]:
        AnimationLengths.Write(art, file);
        return 0;
    default:
        Console.Error.WriteLine(usage);
        return 2;
}

foreach (var fault in faults)
{
    Console.Error.WriteLine(fault);
}

return faults.Count == 0 ? 0 : 1;
