using Kesh.Content;
using Kesh.Runtime;
using Kesh.Simulation.Definitions;

namespace Kesh.Client.Battle.View;

/// <summary>The content in the form that fights use. It is read again after it has changed.</summary>
public sealed class CurrentFightContent(Storage storage)
{
    private FightContent? _content;
    private int _edition;

    /// <summary>Reads the lengths of all animations, which are delivered with the game.</summary>
    public static AnimationTable ReadAnimationLengths() => AnimationTable.Parse(File.ReadAllText(AssetFolder.Path("facts", "animations.json")));

    public FightContent Get()
    {
        if (_content == null || _edition != storage.Edition)
        {
            _content = FightContentReader.Read(storage, ReadAnimationLengths(), Log.Error);

            // Store the edition only after reading the content, because reading may load templates, which changes the
            // edition.
            _edition = storage.Edition;
        }

        return _content;
    }
}
