/*
 * Fills the container of the home scene with its windows, widgets and controllers. GameScenes
 * hands InstallBindings to the scene's SceneLevel, which supplies the bindings and the root node.
 */
using Kesh.Client.Battle.Input;
using Kesh.Client.DevTools.Overlay;
using Kesh.Client.Foundation.Container;
using Kesh.Client.Meta.Bank;
using Kesh.Client.Meta.Features.InfoBubbles;
using Kesh.Client.Meta.Features.Leaders;
using Kesh.Client.Meta.Features.Mail;
using Kesh.Client.Meta.Features.Popups;
using Kesh.Client.Meta.Features.Quests;
using Kesh.Client.Meta.Features.Tutorial;
using Kesh.Client.Meta.Home;
using Kesh.Client.Meta.Home.Deck;
using Kesh.Client.Meta.Offers;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Tree;

namespace Kesh.Client.App.Scenes;

/// <summary>Objects of the home scene, which also contains the deck, the bank and similar windows.</summary>
public static class BaseInstaller
{
    // The order matters: objects are initialized, ticked and disposed in this order.
    public static void InstallBindings(Bindings bindings, Node scene)
    {
        bindings.AddScreens(scene, "BaseScreenInstaller");
        bindings.Single<TopPanelClicks>();
        bindings.Single<FeatureNotice>();
        bindings.Single<InfoPopupOpener>(atOnce: true);
        bindings.Single<OfferSeller>();
        bindings.Single<BankOfferBanner>();
        bindings.Single<BaseTutorialController>();
        bindings.Single<DeckCardsTabView>();
        bindings.Single<DeckEmojiTab>();
        bindings.Single<VideoChestWidget>();
        // Its Initialize raises SceneEvent.BaseLoaded, so its place in the list matters: objects
        // initialized before it are ready when the event goes out, and those registered below have
        // their turn later.
        bindings.Single<BaseSceneController>(atOnce: true);
        bindings.Single<InputController>(atOnce: true);
        bindings.Single<MailController>(atOnce: true);
        bindings.Single<CurrentLeaders>();
        bindings.Single<PreviousLeaders>();
        bindings.Single<ProfileShower>();
        bindings.Each<QuestWidget>();
        // Battles call the same method, so a change to the counters' objects reaches both scenes.
        bindings.AddFlyOuts();
        bindings.Single<UiCanvasView>(atOnce: true);
    }
}
