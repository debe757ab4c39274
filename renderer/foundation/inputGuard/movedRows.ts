import { afterPaint } from '../afterPaint';
import { lastPress } from './pointerActivity';
import { blockTyping } from './writing';

/** Milliseconds that users need to notice that rows have moved. Until then, clicks are meant for the previous rows. */
export const UNSEEN_MS = 280;

/**
 * Matches lists whose rows can move by themselves, and elements that appear and disappear above such lists, such as the
 * strip with the next meeting.
 */
const LIST = '[data-moving-rows]';
/**
 * Matches rows, and buttons between them. Leaves out the buttons of a search, such as "Show more": if a new result
 * takes the place of such a button, a click must open the result. Also leaves out the hours of the calendar, which are
 * behind its events.
 */
const ROWS = 'li, button:not(li button, [data-search-row], [data-slot])';

const DIALOG = '[role="dialog"]';

type OpenGone = (row: HTMLElement) => void;

interface Placed {
  element: HTMLElement;
  box: DOMRect;
}

interface View {
  lists: ReadonlyArray<Placed & { rows: readonly Placed[] }>;
  /** Time until which a click opens the row that was below the pointer before the rows moved. */
  until: number;
  openGone: OpenGone;
}

/** The positions of the rows before each of the latest changes, the oldest first. */
let views: View[] = [];

const place = (element: HTMLElement): Placed => ({ element, box: element.getBoundingClientRect() });

const isIn = ({ box }: Placed, { clientX: x, clientY: y }: MouseEvent) =>
  x >= box.left && x < box.right && y >= box.top && y < box.bottom;

const openerOf = (row: HTMLElement) => (row.matches('button, li[tabindex]') ? row : row.querySelector('button'));

const rowOf = (target: Element) => target.closest<HTMLElement>(`${LIST} li`) ?? target.closest<HTMLElement>('button');

const CONTROLS = 'a[href], button, input, label, select, summary, li[tabindex], [role="option"], [role^="menuitem"]';

/**
 * True when a click on the element can change the order of rows. A click that only opens or selects a row, or opens its
 * menu, can't.
 */
export function canReorderRows(target: Element): boolean {
  const control = target.closest(CONTROLS);
  const row = target.closest<HTMLElement>(`${LIST} li`);
  if (!control || !row) return control !== null;
  return control !== openerOf(row) && !control.matches('[type="checkbox"], [aria-haspopup]');
}

/**
 * Runs a change that moves rows, for example when a new message moves its chat to the top. For a short time afterwards,
 * a click opens the row that was there before, because the user can't have seen the change yet. `openGone` is called if
 * that row no longer exists.
 */
export function moveRows(change: () => void, openGone: OpenGone = blockTyping): void {
  const lists = [...document.querySelectorAll<HTMLElement>(LIST)].map((list) => ({
    ...place(list),
    rows: [...list.querySelectorAll<HTMLElement>(ROWS)].map(place),
  }));
  change();
  const now = performance.now();
  const view = { lists, until: Number.POSITIVE_INFINITY, openGone };
  views = [...views.filter(({ until }) => until > now), view];
  // `UNSEEN_MS` starts only when the moved rows are painted, because the user can't see them before. On a busy page,
  // that can be much later.
  afterPaint(() => {
    view.until = performance.now() + UNSEEN_MS;
  });
}

/**
 * Forgets the old positions of the rows. Called when the user scrolls or searches, because users expect rows to move
 * then.
 */
export function forgetMoves(): void {
  views = [];
}

/**
 * Called for each click. If rows have just moved, opens the row that was below the pointer before. Returns true when
 * the element that is there now must not receive the click.
 */
export function openIntendedRow(click: MouseEvent): boolean {
  const pressed = lastPress();
  // Clicks by keyboard or by code have `detail` 0. They don't depend on the position of the rows.
  if (click.detail === 0 || !pressed) return false;
  const target = click.target as Element;
  const listNow = target.closest(LIST);
  // Uses the time at which the mouse button was pressed to find the rows that the user saw, because a busy page
  // receives the click later.
  const view = listNow && views.find(({ until }) => pressed.timeStamp < until);
  // A list in a dialog or drawer can cover another one, whose rows the user can't mean.
  const dialog = listNow?.closest(DIALOG);
  const list = view?.lists.find((each) => isIn(each, click) && each.element.closest(DIALOG) === dialog);
  if (!view || !list) return false;
  const meant = list.rows.find((row) => isIn(row, click));
  const row = rowOf(target);
  if (meant ? meant.element === row : list.element === listNow) return false;
  const control = target.closest('button, input');
  const isSmall = control !== null && row !== null && control !== openerOf(row);
  // If the mouse button was pressed on one row and released on another, the user has dragged or changed their mind, so
  // no row is opened.
  if (!meant || isSmall || !isIn(meant, pressed)) return true;
  if (meant.element.isConnected) openerOf(meant.element)?.click();
  else view.openGone(meant.element);
  return true;
}
