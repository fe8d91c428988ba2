namespace Kesh.Runtime.Tests;

public class FramePaceTests
{
    private const double Minutes = 10;

    /// <summary>Rates of screens, and the number of frames per second that each should show.</summary>
    public static TheoryData<double, double> Screens => new()
    {
        { 23.976, 23.976 }, { 29.97, 29.97 }, { 30, 30 }, { 59.94, 59.94 }, { 60, 60 }, { 75, 75 }, { 90, 90 }, { 100, 50 },
        { 119.88, 59.94 }, { 120, 60 }, { 144, 72 }, { 165, 55 }, { 240, 60 },
    };

    [Theory]
    [MemberData(nameof(Screens))]
    public void All_frames_are_shown_for_the_same_time(double screenRate, double frameRate)
    {
        var screen = new SimulatedScreen(screenRate);
        screen.Play(Minutes * 60);
        Assert.Equal(frameRate, screen.FrameRate, 0.1);
        Assert.InRange(screen.Uneven / Minutes, 0, 1);
        Assert.InRange(screen.Jerks / Minutes, 0, 2);
    }

    [Fact]
    public void A_window_that_cannot_wait_for_the_screen_follows_real_time_at_60_frames()
    {
        var pace = new FramePace();
        Assert.Equal(0, pace.Refreshes);
        Assert.Equal(1 / 60.0, pace.LeastLength);
        Assert.Equal(0.02, pace.Begin(0.02));
        Assert.Equal(0.013, pace.Begin(0.033), 1e-9);
    }

    [Fact]
    public void The_window_follows_the_player_to_another_screen()
    {
        var pace = new FramePace { ScreenRate = 60 };
        Assert.Equal(1, pace.Refreshes);
        pace.ScreenRate = 240;
        Assert.Equal(4, pace.Refreshes);
    }

    [Fact]
    public void The_game_catches_up_after_a_long_frame()
    {
        var pace = new FramePace { ScreenRate = 60 };
        var time = pace.Begin(1) + pace.Begin(1 + (1 / 60.0)) + pace.Begin(2);
        Assert.Equal(2, time, 1e-9);
    }

    [Fact]
    public void A_screen_that_is_slower_than_reported_still_shows_60_frames()
    {
        var screen = new SimulatedScreen(60) { ReportedRate = 120 };
        screen.Play(300);
        Assert.InRange(screen.FrameRate, 59, 60);
    }

    [Theory]
    [InlineData(0.018, 0)]
    [InlineData(0.001, 0.018)]
    public void A_slow_computer_shows_as_many_frames_as_it_can(double work, double drawing)
    {
        var screen = new SimulatedScreen(60) { Work = work, Drawing = drawing };
        screen.Play(300);
        Assert.InRange(screen.FrameRate, 50, 60);
    }

    [Fact]
    public void A_hidden_window_does_not_wait_until_the_player_returns()
    {
        var screen = new SimulatedScreen(60) { IsHidden = true };
        screen.Play(10);
        Assert.InRange(screen.FrameRate, 59, 61);
        screen.IsHidden = false;
        screen.Play(0.1);
        Assert.Equal(1, screen.Pace.Refreshes);

        screen.Pace.Hide();
        Assert.Equal((0, 1 / 60.0), (screen.Pace.Refreshes, screen.Pace.LeastLength));
        screen.Play(0.1);
        Assert.Equal(1, screen.Pace.Refreshes);
    }

    [Fact]
    public void Frames_are_limited_if_nothing_waits_for_the_screen()
    {
        var screen = new SimulatedScreen(60) { IsIgnored = true };
        screen.Play(60);
        Assert.InRange(screen.FrameRate, 60, 62);
    }

    /// <summary>
    /// A window on a screen, with noise wherever real ones have it. The screen's clock runs slightly faster than the
    /// computer's and wavers.
    /// </summary>
    private sealed class SimulatedScreen(double rate)
    {
        private readonly Random _random = new(7);
        private double _now;
        private double _due;
        private double _cardIsFree;
        private long _latest;
        private int _frames;
        private double _played;

        public FramePace Pace { get; } = new();

        public int ReportedRate { get; init; } = (int)rate;

        /// <summary>Time that the game needs for a frame, in seconds.</summary>
        public double Work { get; init; } = 0.004;

        /// <summary>Time that the graphics card needs for a frame, in seconds.</summary>
        public double Drawing { get; init; } = 0.001;

        /// <summary>Whether the window has no focus, and the system lets it wait for a tenth of a second.</summary>
        public bool IsHidden { get; set; }

        /// <summary>Whether the system never waits for the screen, although it says so.</summary>
        public bool IsIgnored { get; init; }

        public double FrameRate => _frames / _played;

        /// <summary>Number of frames that weren't shown for the usual number of refreshes.</summary>
        public int Uneven { get; private set; }

        /// <summary>Number of frames in which more or less time passed in the game than usual.</summary>
        public int Jerks { get; private set; }

        public void Play(double seconds)
        {
            Pace.ScreenRate = ReportedRate;
            var usual = Math.Max(Pace.Refreshes, 1);
            for (var end = _now + seconds; _now < end; _frames++)
            {
                WaitForTimer();
                var passed = Pace.Begin(_now);
                _now += Work + Noise(0.0005) + Hitch();
                Pace.Drawn(_now);
                var shown = Show();
                Uneven += shown == usual ? 0 : 1;
                Jerks += Math.Abs(passed - (usual / rate)) > 0.002 ? 1 : 0;
                Pace.Shown(_now, !IsHidden);
            }

            _played += seconds;
        }

        /// <summary>Works like MonoGame's timer, which makes up for late frames.</summary>
        private void WaitForTimer()
        {
            _now = Math.Max(_now, _due);
            _due += Pace.LeastLength * (1 + Math.Floor((_now - _due) / Pace.LeastLength));
            _now += Noise(0.00005) + Hitch();
        }

        /// <summary>
        /// Hands a frame over and waits. Returns for how many refreshes the previous frame was shown.
        /// </summary>
        private long Show()
        {
            var before = _latest;
            _cardIsFree = Math.Max(_cardIsFree, _now) + Drawing;
            var waits = !IsIgnored && Pace.Refreshes > 0;
            _latest = Math.Max(FirstRefreshAfter(_cardIsFree), before + (waits ? Pace.Refreshes : 0));
            _now = Math.Max(_now, waits ? TimeOf(_latest) + Noise(0.00005) : _cardIsFree - Drawing);
            _now += IsHidden && waits ? 0.11 : 0;
            return _latest - before;
        }

        private long FirstRefreshAfter(double time)
        {
            var refresh = (long)(time * rate) - 1;
            while (TimeOf(refresh) < time)
            {
                refresh++;
            }

            return refresh;
        }

        private double TimeOf(long refresh)
        {
            var time = refresh / rate;
            return (time * 0.9999) + (0.0003 * Math.Sin(time / 20));
        }

        private double Noise(double average) => -average * Math.Log(1 - _random.NextDouble());

        /// <summary>Returns a delay of some milliseconds, but only once in a thousand times.</summary>
        private double Hitch() => _random.Next(1000) == 0 ? Noise(0.002) : 0;
    }
}
