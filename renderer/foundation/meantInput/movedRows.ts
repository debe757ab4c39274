import { afterPaint } from '../afterPaint';
import { lastPress } from './hand';
import { takeKeysAway } from './writing';

/** Nobody sees that a row has moved, and holds back a click, in less. */
const UNSEEN_MS = 280;

/** Marks the element in which rows scroll, or one that comes and goes above them. */
const LIST = '[data-moving-rows]';
/** Rows, and what stands between them. A search's own buttons make way for what people wait for. */
const ROWS = 'li, button:not(li button, [data-search-row])';

type OpenGone = (row: HTMLElement) => void;

interface Placed {
  element: HTMLElement;
  box: DOMRect;
}

/** What lay where before rows moved. */
interface View {
  lists: ReadonlyArray<Placed & { rows: readonly Placed[] }>;
  /** Clicks mean it until then. */
  until: number;
  openGone: OpenGone;
}

/** The oldest first. */
let views: View[] = [];

const place = (element: HTMLElement): Placed => ({ element, box: element.getBoundingClientRect() });

const isIn = ({ box }: Placed, { clientX: x, clientY: y }: MouseEvent) =>
  x >= box.left && x < box.right && y >= box.top && y < box.bottom;

/** Some rows take clicks themselves. */
const openerOf = (row: HTMLElement) => (row.matches('button, li[tabindex]') ? row : row.querySelector('button'));

const rowOf = (target: Element) => target.closest<HTMLElement>(`${LIST} li`) ?? target.closest<HTMLElement>('button');

const CONTROLS = 'a[href], button, input, label, select, summary, li[tabindex], [role="option"], [role^="menuitem"]';

/** Whether a click there may change the order of rows. Whoever opens a row, or clicks into a text, does no such thing. */
export function mayOrderRows(target: Element): boolean {
  const control = target.closest(CONTROLS);
  const row = target.closest<HTMLElement>(`${LIST} li`);
  return control !== null && !(row && control === openerOf(row));
}

/**
 * For a change that moves rows, and is drawn at once. Until people can have seen that, a click means what lay there before;
 * `openGone` hears of a row that isn't drawn any more.
 */
export function moveRows(change: () => void, openGone: OpenGone = takeKeysAway): void {
  const lists = [...document.querySelectorAll<HTMLElement>(LIST)].map((list) => ({
    ...place(list),
    rows: [...list.querySelectorAll<HTMLElement>(ROWS)].map(place),
  }));
  change();
  const now = performance.now();
  const view = { lists, until: Number.POSITIVE_INFINITY, openGone };
  views = [...views.filter(({ until }) => until > now), view];
  // A busy page draws them much later than they are there.
  afterPaint(() => {
    view.until = performance.now() + UNSEEN_MS;
  });
}

/** Who scrolls, or searches, knows what comes. */
export function forgetMoves(): void {
  views = [];
}

/** For a click on rows that have just moved: opens what lay there before, and tells whether that was something else. */
export function openMeantRow(click: MouseEvent): boolean {
  const pressed = lastPress();
  // The keyboard and programs count no clicks.
  if (click.detail === 0 || !pressed) return false;
  const target = click.target as Element;
  const listNow = target.closest(LIST);
  // When it was pressed: a busy page hears of it later.
  const view = listNow && views.find(({ until }) => pressed.timeStamp < until);
  const list = view?.lists.find((each) => isIn(each, click));
  if (!view || !list) return false;
  const meant = list.rows.find((row) => isIn(row, click));
  const row = rowOf(target);
  if (meant ? meant.element === row : list.element === listNow) return false;
  const control = target.closest('button');
  const isSmall = control !== null && row !== null && control !== openerOf(row);
  // Whoever lets go elsewhere has dragged, or thought better of it.
  if (!meant || isSmall || !isIn(meant, pressed)) return true;
  if (meant.element.isConnected) openerOf(meant.element)?.click();
  else view.openGone(meant.element);
  return true;
}
