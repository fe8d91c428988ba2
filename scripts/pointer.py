"""Operates the game with the mouse pointer of the X display, and reads in the game's log what happened."""
import ctypes
import struct
import sys
import time
import zlib

x11, test = ctypes.CDLL("libX11.so.6"), ctypes.CDLL("libXtst.so.6")
x11.XOpenDisplay.restype = ctypes.c_void_p
x11.XDefaultRootWindow.argtypes = [ctypes.c_void_p]
x11.XDefaultRootWindow.restype = ctypes.c_ulong
x11.XGetImage.restype = ctypes.c_void_p
x11.XGetPixel.restype = ctypes.c_ulong
x11.XKeysymToKeycode.argtypes = [ctypes.c_void_p, ctypes.c_ulong]
display = ctypes.c_void_p(x11.XOpenDisplay(None))
root = ctypes.c_ulong(x11.XDefaultRootWindow(display))


class Image(ctypes.Structure):
    """The beginning of an XImage."""
    _fields_ = [("width", ctypes.c_int), ("height", ctypes.c_int), ("xoffset", ctypes.c_int), ("format", ctypes.c_int),
                ("data", ctypes.c_void_p), ("order", ctypes.c_int * 5), ("bytes_per_line", ctypes.c_int)]


class Hand:
    """Clicks, drags and waits. Positions are shares of the window's size, from its upper left corner."""

    def __init__(self, log, longest):
        self.log, self.end = open(log, errors="ignore"), time.time() + longest
        self.read, self.rest = [], ""

    def find_window(self):
        """Returns the game's window, and its left, top, width and height in pixels."""
        ignored, children, count = ctypes.c_ulong(), ctypes.POINTER(ctypes.c_ulong)(), ctypes.c_uint()
        x11.XQueryTree(display, root, ctypes.byref(ignored), ctypes.byref(ignored), ctypes.byref(children), ctypes.byref(count))
        for i in range(count.value):
            box = [ctypes.c_int() for _ in range(6)]
            x11.XGetGeometry(display, ctypes.c_ulong(children[i]), ctypes.byref(ignored), *map(ctypes.byref, box))
            if box[2].value > 200:
                return ctypes.c_ulong(children[i]), [number.value for number in box[:4]]
        sys.exit("The game has no window")

    def window(self):
        return self.find_window()[1]

    def resize(self, width, height):
        x11.XMoveResizeWindow(display, self.find_window()[0], 0, 0, width, height)
        x11.XFlush(display)
        time.sleep(2)

    def move(self, x, y):
        left, top, width, height = self.window()
        test.XTestFakeMotionEvent(display, -1, int(left + x * width), int(top + y * height), 0)
        x11.XFlush(display)
        time.sleep(0.05)

    def button(self, down):
        test.XTestFakeButtonEvent(display, 1, down, 0)
        x11.XFlush(display)
        time.sleep(0.1)

    def click(self, x, y):
        self.move(x, y)
        self.button(1)
        self.button(0)
        time.sleep(0.9)

    def drag(self, x, y, to_x, to_y):
        self.move(x, y)
        self.button(1)
        for i in range(1, 16):
            self.move(x + (to_x - x) * i / 15, y + (to_y - y) * i / 15)
        self.button(0)
        time.sleep(0.9)

    def escape(self):
        for down in (1, 0):
            test.XTestFakeKeyEvent(display, x11.XKeysymToKeycode(display, 0xFF1B), down, 0)
            x11.XFlush(display)
            time.sleep(0.1)
        time.sleep(0.9)

    def lines(self):
        *new, self.rest = (self.rest + self.log.read()).split("\n")
        self.read += new
        return self.read

    def forget(self):
        """Ignores what has happened until now, except where the buttons are."""
        self.read = [line for line in self.lines() if "#buttons# " in line][-1:]

    def seen(self, text):
        return sum(line.count(text) for line in self.lines())

    def wait(self, condition, what):
        while not condition():
            if time.time() > self.end:
                sys.exit(f"Waited in vain for {what}")
            time.sleep(0.2)

    def buttons(self, screen, role):
        """
        Returns the positions of all buttons with the role, if the window is in front. The game logs them after the
        developers' command tell_buttons.
        """
        top, buttons = self.top()
        return [place for name, place in buttons if name == role and top == screen]

    def top(self):
        """Returns the window in front, and the roles and positions of its buttons."""
        words = next((line for line in reversed(self.lines()) if "#buttons# " in line), "#buttons# :").split("#buttons# ")[1].split()
        return words[0][:-1], [(name, (float(x), 1 - float(y))) for name, x, y in zip(words[1::3], words[2::3], words[3::3])]

    def press(self, screen, role):
        """Waits for the button and clicks it until it disappears."""
        self.wait(lambda: self.buttons(screen, role), f"{role} of {screen}")
        while place := self.buttons(screen, role):
            self.click(*place[0])
            time.sleep(1)

    def picture(self, path):
        """Saves a picture of the window as a PNG file."""
        left, top, width, height = self.window()
        address = ctypes.c_void_p(x11.XGetImage(display, root, left, top, width, height, ctypes.c_ulong(0xFFFFFF), 2))
        image = Image.from_address(address.value)
        line_length = image.bytes_per_line
        rows = ctypes.string_at(image.data, line_length * height)
        x11.XDestroyImage(address)
        pixels = bytearray()
        for y in range(height):
            row = rows[y * line_length:][:width * 4]
            line = bytearray(width * 3)
            line[0::3], line[1::3], line[2::3] = row[2::4], row[1::4], row[0::4]
            pixels += b"\0" + line

        def chunk(name, data):
            return struct.pack(">I", len(data)) + name + data + struct.pack(">I", zlib.crc32(name + data))

        with open(path, "wb") as file:
            file.write(b"\x89PNG\r\n\x1a\n" + chunk(b"IHDR", struct.pack(">IIBBBBB", width, height, 8, 2, 0, 0, 0))
                       + chunk(b"IDAT", zlib.compress(bytes(pixels), 6)) + chunk(b"IEND", b""))
