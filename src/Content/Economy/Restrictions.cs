namespace Kesh.Content.Economy;

public sealed partial class Restrictions : ContentEntity;
