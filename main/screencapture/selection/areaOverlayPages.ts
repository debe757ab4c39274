/*
 * Builds the two pages that can cover a display during a selection: one for drawing an area, one
 * for moving a frame of fixed size. Their scripts report the result through `areaOverlay.complete`
 * or `areaOverlay.cancel` in page coordinates, which `toScreenSelection` can convert. The drawing
 * page is loaded in advance and waits for `beginDrawing`, whereas the fixed-size page gets its
 * data as `input` when it is built.
 */
import type { Point, Rectangle, Size } from 'electron';
import type { Area } from '../../../common/captureRecords';
import { escapeHtml } from '../../escapeHtml';
import { hostTranslator } from '../../hostTranslator';
import { hostPage } from '../windows/hostPage';
import { stillElement, stillScript } from '../windows/screenStill';

/** Converts page coordinates to screen coordinates. */
export function toScreenSelection({ x, y, width, height }: Area, origin: Point): Area {
  // Only the position moves: with an origin of x 1600, an area at x 10 and 300 wide becomes x 1610
  // and stays 300 wide.
  return { x: origin.x + x, y: origin.y + y, width, height };
}

/**
 * `AreaOverlay` writes this as JSON into the call of `beginDrawing`, so it can hold only plain
 * data. Optional fields that are undefined are missing on the page.
 */
export interface DrawInput {
  /** Translated only when the selection begins, because the language may have changed since the page was preloaded. */
  hint: string;
  /** Position of the page's top left corner on the screen. */
  origin: Point;
  /** In page coordinates. Absent when the pointer is on another display. */
  pointer?: Point;
  /** Position of the display's screenshot in the page. */
  still?: Rectangle;
}

/**
 * The script relies on a `size` no larger than the display. `AreaOverlay.fit` ensures this: a
 * width of 3000 on a display 1000 wide becomes 1000.
 */
interface FixedSizeInput {
  size: Size;
  still?: Rectangle;
}

/**
 * Used by both pages. The screenshot and the hint ignore the pointer, so that presses on them
 * reach the elements that handle the selection.
 */
const stillStyle = `
#still { position: fixed; pointer-events: none; }
.hint {
  padding: 6px 14px; border-radius: 999px; background: rgb(16 18 22 / 82%); font-size: 13px; white-space: nowrap; pointer-events: none;
}
`;

/**
 * The position can be negative. If the page begins 40 pixels below the top of the display, `top`
 * is -40px, which keeps the screenshot aligned with the real screen.
 */
const placeStillScript = `
function placeStill({ x, y, width, height }) {
  Object.assign(still.style, { left: x + 'px', top: y + 'px', width: width + 'px', height: height + 'px' });
}
`;

/**
 * The background is almost invisible but not fully transparent, because some systems pass clicks
 * through fully transparent pixels to the window below. `touch-action: none` keeps the browser
 * from taking a touch drag for scrolling, and `white-space: pre` keeps the line break between the
 * two coordinates in the readout.
 */
const drawStyle = `${stillStyle}
body { background: rgb(0 0 0 / 1%); cursor: default; touch-action: none; }
#hint { position: fixed; top: 24px; left: 50%; transform: translateX(-50%); }
#area { position: fixed; border: 2px solid var(--mark); background: rgb(110 166 255 / 18%); pointer-events: none; }
#readout {
  position: fixed; padding: 4px 8px; border-radius: 6px; background: rgb(16 18 22 / 82%); pointer-events: none;
  font-size: 12px; line-height: 16px; font-variant-numeric: tabular-nums; white-space: pre;
}
`;

/**
 * `start` is null except during a drag, and decides whether the readout shows the position or the
 * size. `rectangle` works in every direction: a drag from (300, 200) to (100, 250) gives x 100, y
 * 200, width 200, height 50. `follow` moves the readout to the other side of the pointer at an
 * edge: at x 950 in a page 1000 wide, a readout of 80 would end at 1046, so it goes to 862.
 * Pointer capture keeps the events coming when the pointer leaves the window. A selection under
 * one pixel in either direction, such as a click, cancels.
 */
const drawScript = `${stillScript}${placeStillScript}
const [hint, area, readout] = ['hint', 'area', 'readout'].map((id) => document.getElementById(id));
let start = null;
let origin = { x: 0, y: 0 };

const rectangle = ({ clientX, clientY }) => ({
  x: Math.min(start.x, clientX), y: Math.min(start.y, clientY),
  width: Math.abs(clientX - start.x), height: Math.abs(clientY - start.y),
});

function follow(x, y, text) {
  readout.hidden = false;
  readout.textContent = text;
  const { width, height } = readout.getBoundingClientRect();
  const left = x + 16 + width > innerWidth ? x - 8 - width : x + 16;
  const top = y + 16 + height > innerHeight ? y - 8 - height : y + 16;
  readout.style.left = left + 'px';
  readout.style.top = top + 'px';
}
const showPlace = (x, y) =>
  follow(x, y, Math.round(origin.x + x).toLocaleString() + '\\n' + Math.round(origin.y + y).toLocaleString());

addEventListener('pointerdown', (event) => {
  if (event.button !== 0) return;
  document.body.setPointerCapture(event.pointerId);
  start = { x: event.clientX, y: event.clientY };
  hint.hidden = true;
});
addEventListener('pointermove', (event) => {
  if (!start) return showPlace(event.clientX, event.clientY);
  const { x, y, width, height } = rectangle(event);
  Object.assign(area.style, { left: x + 'px', top: y + 'px', width: width + 'px', height: height + 'px' });
  area.hidden = false;
  follow(event.clientX, event.clientY, Math.round(width).toLocaleString() + ' \\u00d7 ' + Math.round(height).toLocaleString());
});
// Comes only when all mouse buttons are released, so it may name another button than the one that began the selection.
addEventListener('pointerup', (event) => {
  if (!start) return;
  const selection = rectangle(event);
  start = null;
  if (selection.width < 1 || selection.height < 1) areaOverlay.cancel();
  else areaOverlay.complete(selection);
});
document.documentElement.addEventListener('pointerleave', () => { if (!start) readout.hidden = true; });
addEventListener('keydown', (event) => { if (event.key === 'Escape') areaOverlay.cancel(); });
window.beginDrawing = (given) => {
  origin = given.origin;
  hint.textContent = given.hint;
  if (given.still) placeStill(given.still);
  readout.hidden = true;
  if (given.pointer) showPlace(given.pointer.x, given.pointer.y);
};
`;

/**
 * HTML of the page on which the user draws an area. The page is preloaded, and gets its data from `beginDrawing` when
 * the selection begins.
 */
export function drawPage(): string {
  // No `input` is passed, because the position, hint and screenshot aren't known yet when this
  // page is loaded. Until `beginDrawing` runs, the hint is empty and the other two elements are
  // hidden.
  return hostPage({
    title: 'Area Capture Overlay',
    style: drawStyle,
    body: `${stillElement}<div id="area" hidden></div><div id="hint" class="hint"></div><div id="readout" hidden></div>`,
    script: drawScript,
  });
}

/**
 * The huge shadow darkens everything outside the frame without further elements. Its spread of
 * `100vmax` reaches every edge of the page, wherever the frame stands.
 */
const fixedStyle = `${stillStyle}
#frame {
  position: fixed; border: 2px solid var(--mark); box-shadow: 0 0 0 100vmax rgb(0 0 0 / 45%); cursor: move; touch-action: none;
}
#bar { position: fixed; display: flex; align-items: center; gap: 12px; }
`;

/**
 * `within` keeps the frame in the page: with a width of 300 in a page 1000 wide, x stays from 0 to
 * 700 and is 350 when centred. In a page 800 high, a frame at y 150 with height 600 leaves too
 * little room for a bar of 40, as 762 + 40 exceeds 800, so the bar goes to 698. `grip` holds the
 * pointer's offset in the frame, which would otherwise jump to the pointer. A resize centres the
 * frame again only if the user hasn't moved it. Enter is stopped from also clicking the focused
 * button, which would complete the selection twice.
 */
const fixedScript = `${stillScript}${placeStillScript}
if (input.still) placeStill(input.still);
const [frame, bar, button] = ['frame', 'bar', 'start'].map((id) => document.getElementById(id));
const { width, height } = input.size;
const within = (value, room) => Math.max(0, Math.min(Math.round(value), room));
let place = { x: 0, y: 0 };
let grip = null;
let isMoved = false;

function move(x, y) {
  place = { x: within(x, innerWidth - width), y: within(y, innerHeight - height) };
  Object.assign(frame.style, { left: place.x + 'px', top: place.y + 'px', width: width + 'px', height: height + 'px' });
  const size = bar.getBoundingClientRect();
  const below = place.y + height + 12;
  // If there is no room below the frame, the bar is placed inside it.
  const top = below + size.height > innerHeight ? place.y + height - size.height - 12 : below;
  bar.style.left = within(place.x + (width - size.width) / 2, innerWidth - size.width) + 'px';
  bar.style.top = top + 'px';
}
const complete = () => areaOverlay.complete({ ...place, width, height });

frame.addEventListener('pointerdown', (event) => {
  if (event.button !== 0) return;
  frame.setPointerCapture(event.pointerId);
  grip = { x: event.clientX - place.x, y: event.clientY - place.y };
});
frame.addEventListener('pointermove', (event) => {
  if (!grip) return;
  isMoved = true;
  move(event.clientX - grip.x, event.clientY - grip.y);
});
for (const end of ['pointerup', 'pointercancel']) frame.addEventListener(end, () => { grip = null; });
button.addEventListener('click', (event) => {
  bar.hidden = true;
  leaveAfter(event, complete);
});
addEventListener('keydown', (event) => {
  if (event.key === 'Escape') areaOverlay.cancel();
  if (event.key !== 'Enter') return;
  event.preventDefault();
  complete();
});
const centre = () => move((innerWidth - width) / 2, (innerHeight - height) / 2);
centre();
// The window may get its final size only after the page has loaded. The frame must then be placed again.
addEventListener('resize', () => (isMoved ? move(place.x, place.y) : centre()));
button.focus({ focusVisible: false });
`;

/** HTML of the page on which the user positions a frame of fixed size. */
export function fixedSizePage(input: FixedSizeInput): string {
  // The translations are put into the markup, so characters such as `<` must be escaped.
  const text = (key: string) => escapeHtml(hostTranslator.__(key));
  return hostPage({
    title: 'Position Capture Area',
    style: fixedStyle,
    body: `${stillElement}<div id="frame"></div><div id="bar"><button id="start" class="main">${text('capture_start')}</button><span class="hint">${text('capture_position_hint')}</span></div>`,
    script: fixedScript,
    input,
  });
}
