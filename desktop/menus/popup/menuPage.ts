/*
 * Draws a menu as HTML, measures it, and reports the user's input without acting on it. The other
 * side of the link calls `draw` first, which returns the size and the line positions. It can then
 * wait with `shown`, and highlight or scroll with `choose` and `scroll`. Pointer and key events go
 * back through `link.ask`. Lines are known by their index, which is the same in the array passed
 * to `draw`, in the returned positions and among the children of `#menu`.
 */
import type { PageSource } from '../pages/ShellPage';
import type { PageLink } from '../pages/startPageLink';

export interface MenuLine {
  kind: 'item' | 'separator' | 'header';
  text: string;
  /**
   * Index in `text` of the letter to underline. Negative for none.
   */
  accessKeyAt: number;
  detail: string;
  keys: string;
  isEnabled: boolean;
  mark: 'none' | 'check' | 'radio';
  isMarked: boolean;
  /** The icon as a data URL. Empty for no icon. */
  icon: string;
  hasSubmenu: boolean;
}

/** Size of the drawn menu, and the position of each line, measured from the top of the menu. */
export interface DrawnMenu {
  width: number;
  height: number;
  lines: Array<{ top: number; bottom: number }>;
}

/**
 * `#menu` normally fills the window and scrolls. With the class `measured` it takes its natural
 * size instead, between 140 and 460 pixels wide.
 */
const style = `
:root {
  color-scheme: light dark;
  --surface: light-dark(#ffffff, #2a2b2f);
  --edge: light-dark(#c9ccd3, #46484f);
  --text: light-dark(#1d1f23, #eceef2);
  --quiet: light-dark(#6a6f7a, #a0a5b0);
  --chosen: light-dark(#2f6fe4, #3b78e7);
}
* { box-sizing: border-box; }
html { background: var(--surface); height: 100%; overflow: hidden; }
body { margin: 0; height: 100%; font: 13px/18px system-ui, sans-serif; color: var(--text); cursor: default; user-select: none; }
#menu { position: absolute; inset: 0; overflow: hidden auto; border: 1px solid var(--edge); padding: 4px; scrollbar-width: thin; }
#menu.measured { inset: 0 auto auto 0; width: max-content; max-width: 460px; min-width: 140px; height: auto; overflow: visible; }
.line { display: flex; align-items: center; gap: 8px; min-height: 28px; padding: 4px 10px; border-radius: 5px; }
.line.off { color: var(--quiet); opacity: 0.75; }
.line.chosen { background: var(--chosen); color: #fff; }
.line.chosen :is(.keys, .detail) { color: inherit; opacity: 0.85; }
.line.header { color: var(--quiet); font-weight: 600; }
.separator { height: 1px; margin: 4px 8px; background: var(--edge); }
.sign { flex: 0 0 16px; width: 16px; height: 16px; }
.sign:is(svg) { fill: none; stroke: currentColor; stroke-width: 2; stroke-linecap: round; stroke-linejoin: round; }
.label { flex: 1 1 auto; min-width: 0; overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
.detail { display: block; overflow: hidden; text-overflow: ellipsis; font-size: 11px; line-height: 14px; color: var(--quiet); }
.keys { flex: none; margin-left: 20px; color: var(--quiet); }
`;

function start(link: PageLink): void {
  const menu = document.querySelector('#menu') as HTMLElement;
  // Paths in a box of 16 by 16. The one for `radio` is a line of only 0.2, which `sign` turns into
  // a dot.
  const paths = { check: 'M3 8.5l3.2 3.2L13 5', radio: 'M8 7.9v.2', open: 'M6 4l4 4-4 4' };

  // The text is set as `textContent`, so a label that contains "<" is shown as it is and not
  // parsed as HTML.
  function element(name: string, className: string, text = ''): HTMLElement {
    const made = document.createElement(name);
    made.className = className;
    made.textContent = text;
    return made;
  }

  function sign(path: string): Element {
    // The HTML parser creates real SVG elements here. `document.createElement('svg')` would make
    // an unknown HTML element that draws nothing.
    const template = document.createElement('template');
    template.innerHTML = `<svg class="sign" viewBox="0 0 16 16" aria-hidden="true"><path d="${path}"/></svg>`;
    const made = template.content.firstElementChild as Element;
    // With round line ends, a stroke of 6 makes the tiny line a dot about 6 wide.
    if (path === paths.radio) made.setAttribute('style', 'stroke-width: 6');
    return made;
  }

  function labelOf({ text, accessKeyAt, detail }: MenuLine): HTMLElement {
    const label = element('span', 'label');
    // For "Exit" and index 1, this appends "E", an underlined "x" and "it".
    if (accessKeyAt < 0) label.append(text);
    else label.append(text.slice(0, accessKeyAt), element('u', '', text[accessKeyAt]), text.slice(accessKeyAt + 1));
    if (detail) label.append(element('span', 'detail', detail));
    return label;
  }

  function draw(line: MenuLine, hasSigns: boolean): HTMLElement {
    if (line.kind === 'separator') return element('div', 'separator');
    // A header keeps its own style even if it is disabled. Only other lines get `off`.
    const drawn = element('div', `line ${line.kind === 'header' ? 'header' : line.isEnabled ? '' : 'off'}`);
    const roles = { none: 'menuitem', check: 'menuitemcheckbox', radio: 'menuitemradio' };
    drawn.role = line.kind === 'header' ? 'presentation' : roles[line.mark];
    drawn.ariaDisabled = String(!line.isEnabled);
    if (line.mark !== 'none') drawn.ariaChecked = String(line.isMarked);
    if (line.hasSubmenu) drawn.ariaHasPopup = 'menu';
    // Either every line except separators has this column or none has, so that the labels stay
    // aligned.
    if (hasSigns) {
      const image = element('img', 'sign') as HTMLImageElement;
      image.src = line.icon;
      // An unmarked line gets an empty element of the same width. An icon takes the place of the
      // mark.
      const mark = line.mark === 'none' || !line.isMarked ? element('span', 'sign') : sign(paths[line.mark]);
      drawn.append(line.icon ? image : mark);
    }
    drawn.append(labelOf(line));
    if (line.keys) drawn.append(element('span', 'keys', line.keys));
    if (line.hasSubmenu) drawn.append(sign(paths.open));
    return drawn;
  }

  link.offer({
    draw(lines: MenuLine[]): DrawnMenu {
      const hasSigns = lines.some(({ mark, icon }) => mark !== 'none' || icon !== '');
      // Adds exactly one element per line, separators included, because `choose` finds a line by
      // its child index.
      menu.replaceChildren(...lines.map((line) => draw(line, hasSigns)));
      menu.scrollTop = 0;
      // The menu is measured at its natural size, whatever size the window has now. Reading the
      // rectangles forces the layout at once, and the class is gone again before the browser can
      // paint.
      menu.className = 'measured';
      const { width, height } = menu.getBoundingClientRect();
      // In this state the menu starts at the top left corner of the page, so these positions are
      // also relative to the menu.
      const places = Array.from(menu.children, (child) => {
        const { top, bottom } = child.getBoundingClientRect();
        return { top, bottom };
      });
      menu.className = '';
      // Rounded up, since a width of 180.4 cut to 180 would leave too little room for the longest
      // label.
      return { width: Math.ceil(width), height: Math.ceil(height), lines: places };
    },
    /** Highlights the menu item with this index, or none for -1. Returns the new scroll position. */
    choose(index: number): number {
      for (const line of menu.querySelectorAll('.chosen')) line.classList.remove('chosen');
      // An index of -1 finds no child, so only the old highlight is removed. With `nearest`, a
      // line that is already in view doesn't move the menu.
      const line = menu.children[index];
      line?.classList.add('chosen');
      line?.scrollIntoView({ block: 'nearest' });
      return menu.scrollTop;
    },
    // The browser keeps `scrollTop` within its range, so the result can differ from the sum. If
    // the end is at 40, scrolling from 20 by 100 returns 40.
    scroll(distance: number): number {
      menu.scrollTop += distance;
      return menu.scrollTop;
    },
    /**
     * Resolves when the window has this width and the menu is drawn. If this takes longer than eight frames, resolves
     * anyway.
     */
    shown(width: number): Promise<void> {
      return new Promise((resolve) => {
        // Counts down one per frame. Once the width is right, within 2 pixels, at most one more
        // frame is left after the next. If it is right at the start, the count goes 8, 1, 0 and
        // the promise resolves in the second frame, after the first had a chance to be painted.
        const check = (framesLeft: number) => {
          const isSized = Math.abs(innerWidth - width) < 2;
          if (framesLeft === 0) resolve();
          else requestAnimationFrame(() => check(isSized ? Math.min(framesLeft - 1, 1) : framesLeft - 1));
        };
        check(8);
      });
    },
  });

  // The coordinates are relative to the visible page and don't include the scroll position.
  const tell = (kind: string) => (event: MouseEvent) => link.ask('pointer', kind, event.clientX, event.clientY);
  menu.addEventListener('mousemove', tell('move'));
  menu.addEventListener('mousedown', tell('press'));
  menu.addEventListener('mouseup', tell('release'));
  // Listens on the window, because `#menu` itself can't take the keyboard focus.
  window.addEventListener('keydown', (event) => link.ask('key', event.key));
}

/**
 * `start` looks up `#menu` without checking for null, so the body must contain it.
 */
export const menuPage: PageSource = { title: 'Menu', style, body: '<div id="menu" role="menu"></div>', start };
