using System.Numerics;
using Kesh.Client.Ui.Roles;
using Kesh.Client.Ui.Screens;
using Kesh.Engine.Demos;

namespace Kesh.Client.Tests.Ui;

public class PriceTests : ScreenFixture
{
    /// <summary>
    /// The player must have time to read a price. So it can't be touched for half a second after it has appeared or its
    /// window has been opened.
    /// </summary>
    [Fact]
    public void A_price_can_be_touched_only_after_it_was_visible_for_half_a_second()
    {
        Files["popup.xml"] = """
            <window>
              <button role="Pay" id="pay" size="200 200"><text role="Price" text="20"/></button>
              <state role="PriceFree" hide="pay"/> <state role="PriceMoney" show="pay"/>
            </window>
            """;
        Start("<screens lazy='true'><screen type='PopupOffer' src='popup'/></screens>");
        ScreenType.PopupOffer.Open();
        var (popup, bought) = (Window.GetWindow(ScreenType.PopupOffer)!, 0);
        using var listening = popup.GetButton(ButtonRole.Pay)!.Subscribe(() => bought++);
        TapOn();
        popup.SetState(StateRole.PriceFree);
        Step(10);
        popup.SetState(StateRole.PriceMoney);
        TapOn();
        ScreenType.PopupOffer.Open();
        TapOn();

        // The popup was visible for less than half a second, was closed, and opens again. The earlier time must not
        // count.
        ScreenType.PopupOffer.Close();
        ScreenType.PopupOffer.Open();
        Step(20);
        ScreenType.PopupOffer.Close();
        ScreenType.PopupOffer.Open();
        TapOn();

        void TapOn()
        {
            var before = bought;
            for (var i = 0; i < 4; i++)
            {
                Tap();
                Step(3);
            }

            Assert.Equal(before, bought);
            Step(15);
            Tap();
            Assert.Equal(before + 1, bought);
        }

        // Right after a price has appeared, the game ignores quick taps in the same place anyway. So each tap on the
        // button follows a tap somewhere else.
        void Tap()
        {
            foreach (var place in new[] { Vector2.One, ScriptedHand.PlaceOf(popup.GetButton(ButtonRole.Pay)!.Button.Node) })
            {
                var click = Hand.Click(place);
                while (!click.IsCompleted)
                {
                    Step();
                }
            }
        }
    }
}
