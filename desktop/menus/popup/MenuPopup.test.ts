/*
 * Drives `MenuPopup` with keys and pointer positions, and checks which item ends up selected or is
 * passed to `onDone`. The menus and the placement functions are real, and only the windows are
 * fakes. Before each test, a new popup opens the same menu at (300, 100), 100 wide and 7 * 20 =
 * 140 high. Timers are fake, so the hover delay passes only when a test advances the clock.
 */
import type { MenuItemConstructorOptions } from 'electron';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import { Menu, type MenuItem } from '../Menu';
import { type DrawnMenuWindow, MenuPopup } from './MenuPopup';
import { placeAt, placeBeside } from './placeMenu';

const LINE = 20;
const area = { x: 0, y: 0, width: 1000, height: 700 };

/** A fake menu window. Each of its lines is 20 points high. */
class PaperWindow implements DrawnMenuWindow {
  /**
   * The visible windows, outermost first, because a submenu is shown after its parent. The list is
   * static, so it has to be emptied before each test.
   */
  static open: PaperWindow[] = [];
  bounds = { x: 0, y: 0, width: 0, height: 0 };
  texts: string[] = [];
  chosen = -1;
  async show(lines: Array<{ text: string }>, place: Parameters<DrawnMenuWindow['show']>[1]) {
    this.texts = lines.map(({ text }) => text);
    this.bounds = place({ width: 100, height: lines.length * LINE });
    PaperWindow.open.push(this);
    return lines.map((_line, index) => ({ top: index * LINE, bottom: (index + 1) * LINE }));
  }
  async choose(index: number) {
    this.chosen = index;
    return 0;
  }
  scroll = async () => 0;
  putAway() {
    PaperWindow.open = PaperWindow.open.filter((window) => window !== this);
  }
}

const template: MenuItemConstructorOptions[] = [
  { label: 'Cut', enabled: false },
  { label: 'Copy' },
  { type: 'separator' },
  { label: 'Remind', submenu: [{ label: 'Later', enabled: false }, { label: 'Tomorrow' }, { label: 'Never' }] },
  { label: 'Rename' },
  { label: 'De&lete' },
  { label: '&Quit' },
];

let popup: MenuPopup;
const onDone = vi.fn<(item: MenuItem | null) => void>();

beforeEach(async () => {
  vi.useFakeTimers();
  PaperWindow.open = [];
  onDone.mockClear();
  popup = new MenuPopup({ takeWindow: async () => new PaperWindow(), area, onDone });
  await popup.open(Menu.buildFromTemplate(template), { x: 300, y: 100 });
});
afterEach(() => vi.useRealTimers());

/**
 * Keys are handled in a promise callback, and opening a submenu awaits further steps. Advancing by
 * 0 ms lets these finish without firing the 160 ms hover timer.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);
/** Returns the selected item of each open menu, from the outermost menu to the innermost. */
const chosen = () => PaperWindow.open.map(({ texts, chosen: index }) => texts[index] ?? '').join(' > ');

describe('using an open menu with the keyboard', () => {
  // Disabled items and separators are skipped, and the selection wraps around. In the submenu,
  // ArrowUp goes from Tomorrow (1) past the disabled Later (0) to Never (2).
  it.each([
    ['ArrowDown', 'Copy'],
    ['ArrowUp', 'Quit'],
    ['ArrowDown ArrowDown', 'Remind'],
    ['End ArrowDown', 'Copy'],
    ['r', 'Remind'],
    ['r r', 'Rename'],
    ['r r r', 'Remind'],
    ['c ArrowRight', 'Copy'],
    ['r ArrowRight', 'Remind > Tomorrow'],
    ['r Enter ArrowUp', 'Remind > Never'],
    ['r ArrowRight ArrowLeft', 'Remind'],
    ['r ArrowRight Escape ArrowDown', 'Rename'],
  ])('pressing %s selects %s', async (keys, expected) => {
    for (const key of keys.split(' ')) {
      popup.onKey(key);
      await settle();
    }
    expect(chosen()).toBe(expected);
    expect(onDone).not.toHaveBeenCalled();
  });

  it.each([
    ['c Enter', 'Copy'],
    ['r ArrowRight Enter', 'Tomorrow'],
    ['q', '&Quit'],
    ['Escape', undefined],
    ['r ArrowRight Escape Escape', undefined],
  ])('pressing %s closes the menu (chosen item: %s)', async (keys, label) => {
    for (const key of keys.split(' ')) {
      popup.onKey(key);
      await settle();
    }
    // Also checks that `onDone` was called exactly once. Closing without a choice passes null,
    // which gives `undefined` here.
    expect(onDone.mock.calls.map(([item]) => item?.label)).toEqual([label]);
    expect(PaperWindow.open).toEqual([]);
  });
});

describe('using an open menu with the mouse', () => {
  const at = (line: number): [number, number] => [310, 100 + line * LINE + 5];

  it('pointing at an item opens its submenu, which stays open while the pointer moves into it', async () => {
    popup.onPointer('move', ...at(3));
    await vi.advanceTimersByTimeAsync(200);
    expect(PaperWindow.open[1]).toMatchObject({ texts: ['Later', 'Tomorrow', 'Never'], bounds: { x: 397, y: 155 } });
    // Crossing Rename restarts the hover timer. Entering the submenu before 160 ms have passed
    // cancels it and selects Remind again. There, 180 - 155 = 25 is inside the second line,
    // Tomorrow.
    popup.onPointer('move', ...at(4));
    popup.onPointer('move', 420, 180);
    await vi.advanceTimersByTimeAsync(200);
    expect(chosen()).toBe('Remind > Tomorrow');
    popup.onPointer('move', ...at(1));
    await vi.advanceTimersByTimeAsync(200);
    expect(chosen()).toBe('Copy');
  });

  it('a click chooses an item, but not if the item is disabled or if the click itself has opened the menu', () => {
    // Without an earlier press, this release selects Copy but doesn't choose it. It must come
    // first, because the popup remembers a press from then on.
    popup.onPointer('release', ...at(1));
    popup.onPointer('press', ...at(0));
    popup.onPointer('release', ...at(0));
    expect(onDone).not.toHaveBeenCalled();
    popup.onPointer('press', ...at(1));
    popup.onPointer('release', ...at(1));
    expect(onDone.mock.lastCall?.[0]?.label).toBe('Copy');
  });

  it('a click outside closes the menu', () => {
    popup.onPointer('press', 20, 20);
    expect(onDone).toHaveBeenCalledExactlyOnceWith(null);
    expect(PaperWindow.open).toEqual([]);
  });
});

describe('where a menu opens', () => {
  const size = { width: 200, height: 300 };
  // In the second case, 950 + 200 exceeds 1000, so x becomes 1000 - 200 = 800. The menu ends at
  // the pointer, so y is 690 - 300 = 390.
  it.each([
    ['below the pointer', { x: 10, y: 20 }, { x: 10, y: 20, width: 200, height: 300 }],
    ['above the pointer if there is no room below', { x: 950, y: 690 }, { x: 800, y: 390, width: 200, height: 300 }],
  ])('a menu opens %s', (_name, point, expected) => expect(placeAt(point, size, area)).toEqual(expected));

  it('a menu is never higher than the display', () => {
    expect(placeAt({ x: 5, y: 350 }, { width: 90, height: 900 }, area)).toEqual({ x: 5, y: 0, width: 90, height: 700 });
  });

  it('a submenu opens on the side with enough room', () => {
    // There is no room on the right, so the submenu goes left and overlaps its parent by 3: 850 -
    // 200 + 3 = 653. Its y is limited to 700 - 300 = 400.
    expect(placeBeside({ x: 850, y: 600, width: 140, height: 20 }, size, area)).toMatchObject({ x: 653, y: 400 });
  });
});
