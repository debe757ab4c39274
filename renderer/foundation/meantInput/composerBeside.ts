import { isPageCovered } from '../dialogs/useIsTopDialog';

/** Searches are short: nobody is written to there. */
const LONG_TEXT = 'textarea, [contenteditable="true"]';
/** What has a use for letters, or has opened something that does. */
const LETTERED = 'select, em-emoji-picker, [aria-haspopup][aria-expanded="true"]';

/** A panel in which one writes to somebody names the field for that: `data-composer` is its id. */
const panelOf = (element: Element) => element.closest<HTMLElement>('[data-composer]');

/** Where the person did something last. */
let panel: HTMLElement | null = null;
/** Where they had the caret last. */
let lastText: Element | null = null;
/** The server still looks for what they have asked for, and their next words may be meant for that. */
let isAwaiting = false;

export function awaitView(): void {
  isAwaiting = true;
}

/** Takes note of a click, or a move of the focus. */
export function notePlace({ type, target }: Event): void {
  if (!(target instanceof Element)) return;
  const isText = target.matches(LONG_TEXT);
  if (isText) lastText = target;
  if (isText || type === 'mousedown') isAwaiting = false;
  // What floats over the page belongs to what it was opened from.
  if (!target.closest('[data-portal]')) panel = panelOf(target);
}

/** Where a letter belongs that is typed on a button, on a message or on nothing. */
export function composerBeside(focused: Element): HTMLElement | null {
  if (isAwaiting || isPageCovered() || focused.matches(LETTERED)) return null;
  const place = focused === document.body ? panel : panelOf(focused);
  return document.getElementById(place?.dataset.composer ?? '');
}

/**
 * They had the caret in another text that still shows, such as a thread's or a question to Ask AI, or that was scrolled away,
 * and may mean that.
 */
export const isMeantElsewhere = (composer: Element, away: ReadonlyMap<string, unknown>): boolean =>
  lastText !== composer &&
  Boolean(lastText?.getClientRects().length || away.has(lastText?.getAttribute('data-draft') ?? ''));
