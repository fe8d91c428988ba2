namespace Kesh.Content.Economy;

public sealed partial class TargetQuests : ContentEntity;
