namespace Kesh.Content.Economy;

public sealed partial class Bonus : ContentEntity;
