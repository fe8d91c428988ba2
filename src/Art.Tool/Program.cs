/*
 * Picks one tool by the first word and the number of arguments, then turns its result into an exit
 * code. Tools that return faults have them printed to the error stream, with 1 if there are any
 * and 0 otherwise. Unknown arguments print the usage and return 2.
 */
using Kesh.Art.Tool;

const string usage = """
    sheet FOLDER PICTURE.png               draws all pictures of a folder side by side, also small and in grey
    sheet FOLDER PICTURE.png ANIMATION …   draws these animations of all skeletons of a folder, frame by frame
    strip NAME.skel.json PICTURE.png       draws all animations of a skeleton, frame by frame
    sounds FOLDER [NAME …]                 writes these sounds, or all, as WAV files, and prints their lengths and loudness
    lengths ART FILE.json                  measures the animations of all units, because fights depend on their lengths
    icon NAME.svg FOLDER                   draws the icon of the game's program and window as Icon.ico and Icon.bmp
    """;

IReadOnlyList<string> faults;
switch (args)
{
    // Must stand before the next case, whose slice also matches zero animations and would take
    // this call.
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
    // This tool and the icon return no faults, so they skip the report below; their failures
    // surface as exceptions.
    case ["lengths", var art, var file]:
        AnimationLengths.Write(art, file);
        return 0;
    case ["icon", var drawing, var folder]:
        ProgramIcon.Write(drawing, folder);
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
