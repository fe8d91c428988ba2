namespace Kesh.Content.Economy;

public sealed partial class Money : ContentEntity;
