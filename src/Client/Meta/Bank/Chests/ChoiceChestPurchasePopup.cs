using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;

namespace Kesh.Client.Meta.Bank.Chests;

/// <summary>Sells a chest that lets the player choose between two cards at a time.</summary>
[UiScreen(ScreenType.ChoiceChestPurchasePopup)]
public sealed class ChoiceChestPurchasePopup(UserInfo userInfo, FeatureNotice notice) : ComplexLootboxWindow(userInfo, notice);
