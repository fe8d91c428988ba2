using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Bank.Chests;

/// <summary>Sells a chest that costs keys, which players earn in the game.</summary>
[UiScreen(ScreenType.KeysChestPurchasePopup)]
public sealed class KeysChestPurchasePopup(UserInfo userInfo, FeatureNotice notice) : ComplexLootboxWindow(userInfo, notice);
