using Kesh.Client.Meta.Rewards;
using Kesh.Client.Records;
using Kesh.Client.Ui.Screens;
using Kesh.Client.User;
using Kesh.Client.User.Commands;
using Kesh.Content.Economy;
using Kesh.Core.Events;
using Kesh.Core.Time;
using Kesh.Runtime;
using R3;

namespace Kesh.Client.Meta.Features.Mail;

/// <summary>Keeps the list of visible letters and carries out what the player does with them.</summary>
public sealed class MailController(UserInfo userInfo, ServerTime serverTime, RewardShower rewards) : IInitializable, ITickable, IDisposable
{
    private readonly CompositeDisposable _disposable = [];

    /// <summary>
    /// Ids of letters whose rewards are being requested or were taken. A second click must not request them again.
    /// </summary>
    private readonly HashSet<string> _asked = [];

    /// <summary>Time at which the next letter appears or expires.</summary>
    private DateTime _nextChange = DateTime.MaxValue;

    /// <summary>The visible letters, starting with those that are new or have rewards to take.</summary>
    public List<MailInfo> MailBox { get; } = [];

    public ReactiveProperty<bool> HasNewMail { get; } = new(false);

    public void Initialize()
    {
        _disposable.Add(Streams.Subscribe(SyncEvent.UserMailUpdated, UpdateMail));
        UpdateMail();
    }

    public void Tick()
    {
        if (serverTime.UtcNow >= _nextChange)
        {
            UpdateMail();
        }
    }

    public void Dispose() => _disposable.Dispose();

    public void UpdateMail()
    {
        var now = serverTime.UtcNow;
        MailBox.Clear();
        _nextChange = DateTime.MaxValue;
        foreach (var letter in userInfo.MailBox)
        {
            var isVisible = letter.DateStart <= now && letter.DateEnd > now;
            if (isVisible)
            {
                MailBox.Add(letter);
            }

            var change = isVisible ? letter.DateEnd : letter.DateStart;
            if (change > now && change < _nextChange)
            {
                _nextChange = change;
            }
        }

        MailBox.Sort();
        HasNewMail.Value = MailBox.Exists(static letter => letter.NeedsAttention);
        Streams.Raise(SyncEvent.MailBoxUpdated);
    }

    public void OpenLetter(MailInfo letter)
    {
        ScreenType.MailMessage.Open(new MailMessageContext(letter));
        if (!letter.IsOpened.Value)
        {
            letter.IsOpened.Value = true;
            new ReadLetterCommand(letter.LetterId).Send();
        }
    }

    /// <param name="letter">
    /// The letter. Its <see cref="MailInfo.IsEarned"/> changes only with the server's next snapshot.
    /// </param>
    /// <param name="onBought">Called when the player has the rewards.</param>
    public void TakeReward(MailInfo letter, Action? onBought)
    {
        if (letter.IsEarned.Value || !_asked.Add(letter.LetterId))
        {
            return;
        }

        new GetRewardLetterCommand(letter.LetterId)
        {
            OnSuccess = reply =>
            {
                var bonuses = userInfo.TakeRewards(reply);

                // Show the rewards in a window of their own, unless all of them can fly out of the letter's window, as
                // money can.
                if (!letter.BonusList.TrueForAll(static bonus => bonus.BonusProto.CanFly()))
                {
                    var chest = letter.BonusList.Select(static bonus => bonus.DataAs<Bonus.BonusLootbox>()?.LootboxId)
                        .FirstOrDefault(static chest => chest != null);
                    rewards.Show(new RewardContext(bonuses, userInfo.Storage) { LootboxId = chest?.Id ?? 0 });
                }

                onBought?.Invoke();
            },
            OnError = error =>
            {
                Log.Error(error);
                _asked.Remove(letter.LetterId);
            },
        }.Send();
    }

    public void RemoveLetter(MailInfo letter)
    {
        ScreenType.MailMessage.Close();
        if (userInfo.MailBox.FindIndex(known => known.LetterId == letter.LetterId) is >= 0 and var at)
        {
            userInfo.MailBox.RemoveAt(at);
        }

        UpdateMail();
        new DeleteLetterCommand(letter.LetterId).Send();
    }
}
