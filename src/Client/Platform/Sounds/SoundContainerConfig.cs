using Kesh.Client.Foundation.Assets;

namespace Kesh.Client.Platform.Sounds;

/// <summary>One sound: its clips and how they are played.</summary>
public sealed class SoundContainerConfig : ConfigBase;
