/*
 * Fills the toast's page from its URL query and from the texts and context that the host supplies
 * through the meetingToast bridge. The setup runs once, from top to bottom, when the script loads.
 * Afterwards theme changes, clicks and, in automatic mode, a ticker drive it.
 */
import type { SideWindowBridges } from '../../common/sideWindowBridges';
import type { ToastTheme } from '../../common/zozuri/zozuriRecords';
import { countdownText, readToastQuery, toastSubtitle, toastTitle, toastWords } from './toastWords';

const { meetingToast } = window as unknown as Pick<SideWindowBridges, 'meetingToast'>;

/** Pixels above and below the toast's card, in total. */
const MARGINS = 16;
const colours = ['accent', 'accentTint', 'surface', 'text', 'muted', 'border'] as const;

const element = (id: string): HTMLElement => document.getElementById(id) as HTMLElement;
const card = element('card');

function applyTheme(theme: ToastTheme | undefined): void {
  document.body.classList.toggle('client-theme--dark', theme?.dark === true);
  // Null removes the property, so a colour that the new theme lacks does not linger from the theme
  // before.
  for (const name of colours) card.style.setProperty(`--toast-${name}`, theme?.[name] || null);
}

function reportHeight(): void {
  const height = Math.ceil(card.getBoundingClientRect().height) + MARGINS;
  // A card without a layout measures 0, which leaves just the margins. That height is not sent.
  if (height > MARGINS) meetingToast.height(height);
}

function showCaption(text: string): void {
  element('caption').textContent = text;
  // A new caption can wrap differently, so the card is measured again after the text is set.
  reportHeight();
}

const query = readToastQuery(new URLSearchParams(location.search));
const words = toastWords(meetingToast.strings());
const context = meetingToast.context(query.app);
applyTheme(context?.theme);
meetingToast.onTheme(applyTheme);

element('title').textContent = toastTitle(query, words, context?.appName?.trim() ?? '');
element('subtitle').textContent = toastSubtitle(query, words);
element('close').setAttribute('aria-label', words.dismiss);
card.setAttribute('aria-description', words.clickToTakeNotes);
element('bar').hidden = query.isPersistent;
card.style.setProperty('--life', `${query.lifeMs}ms`);

// The life is rounded to whole seconds and is at least 1: 15000 ms gives 15, and 400 ms gives 1
// instead of 0.
if (query.isAuto) countDown(Math.max(Math.round(query.lifeMs / 1000), 1));
else showCaption(words.promptCaption);

/** Counts the seconds down to 1. The text with the last second stays visible until the host closes the window. */
function countDown(seconds: number): void {
  let left = seconds;
  showCaption(countdownText(left, words));
  const ticker = setInterval(() => {
    left -= 1;
    // At 0 the ticker stops without a new caption. From 2 seconds, the first tick shows 1 and the
    // second ends the ticker.
    if (left > 0) showCaption(countdownText(left, words));
    else clearInterval(ticker);
  }, 1000);
}

card.addEventListener('click', () => meetingToast.clicked());
element('close').addEventListener('click', (event) => {
  // Keeps the click from bubbling to a listener on an enclosing card, which would report the toast
  // as clicked as well as dismissed.
  event.stopPropagation();
  meetingToast.dismissed();
});
