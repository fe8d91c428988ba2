/*
 * Announces a special chest and can take the player to the window that sells it. OnOpen picks the
 * chest with GetChestToShow, marks it as shown and keeps it in _chestItem for the button.
 * OnInfoClick then returns to the home screen and activates the bank's chest section, whose OnOpen
 * callback starts ShowInBank. After a delay, that method opens the purchase window if the bank is
 * still on top.
 */
using Kesh.Client.Meta.Home.Tabs;
using Kesh.Client.Meta.Rewards.Chests;
using Kesh.Client.Records;
using Kesh.Client.Ui.Markup;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Content;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using static Kesh.Content.Economy.MobileBankItems;

namespace Kesh.Client.Meta.Bank.Chests;

/// <summary>Tells the player that the bank now sells them a new special chest.</summary>
[UiScreen(ScreenType.NewChestPopup)]
public sealed class NewChestWindow(UserInfo userInfo) : Window
{
    private MobileBankItems? _chestItem;

    /// <summary>Time between opening the bank and opening the chest's window there, in seconds.</summary>
    [Authored]
    public float PopupOpenDelay { get; set; } = 1f;

    /// <summary>
    /// Takes the last item that can be shown: if A, B and C are allowed but C can't be shown, the
    /// result is B. Null means there is nothing to announce.
    /// </summary>
    public static MobileBankItems? GetChestToShow(Storage storage, UserInfo userInfo) =>
        GetChestItemsAllowed(storage, userInfo, [BehaviourE.choice, BehaviourE.fortune, BehaviourE.replace])
            .FindLast(item => item.CanShow(userInfo));

    protected override void OnOpen(object? context)
    {
        _chestItem = GetChestToShow(Storage, userInfo);
        if (_chestItem?.GetLootbox() is not { } chest)
        {
            CloseSelf();
            return;
        }

        // Done only once a chest has been found, so a window that closes itself above marks
        // nothing as shown.
        _chestItem.SetShowed(userInfo);
        SetState(_chestItem.Behaviour switch
        {
            BehaviourE.choice => StateRole.ChoiceChest,
            BehaviourE.fortune => StateRole.LuckChest,
            _ => StateRole.ReplacementChest,
        });
        chest.FillView(Refs, isOpened: false);
        OnClick(ButtonRole.MoreInfo, OnInfoClick);
        CloseOn(ButtonRole.Exit, ButtonRole.Cancel);
    }

    private void OnInfoClick()
    {
        UIController.GoBackToScreen(ScreenType.Home);
        if (!Storage.MobileBank.BankDisabledForAll && _chestItem is { } item)
        {
            // ShowInBank closes this waiting screen, so the OnOpen callback below must run for it
            // to go away.
            ScreenType.Waiting.Open();
            MainMenuTabs.Bank.Activate(new MainMenuTabsEx.BankMenuTabContext
            {
                Section = BankSection.Chests, OnOpen = () => ShowInBank(item).Forget("#bank# Showing a new chest"),
            });
        }
    }

    private async Task ShowInBank(MobileBankItems item)
    {
        await Waits.WaitSeconds(PopupOpenDelay);
        // Has to come before the check below, which needs the bank, not the waiting screen, on
        // top.
        ScreenType.Waiting.Close();

        // During the delay, the player may have left the bank, or another window may have opened.
        if (!ScreenType.Bank.IsTop() || !item.GetLootboxScreenType().Exists())
        {
            return;
        }

        item.GetLootboxScreenType().Open(new LootboxWindowContext
        {
            Lootbox = item.GetLootbox(),
            League = Storage.FindMyLeague(userInfo),
            ItemToPurchase = item,
            HasPremium = true,
            LineUnlocked = true,
            ConfirmCallback = static wish => Streams.Raise(UiEvent.BuyConsumableBankItem, wish),
        });
    }
}
