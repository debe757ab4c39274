/*
 * Turns the toast's URL query and the host's texts into the words that the toast shows. The query
 * is read once into a record with defaults, and the title and subtitle are chosen from that
 * record. The functions touch neither the page nor the host, and toastTitle accepts the current
 * time as an argument, so they can be tested alone.
 */
import { MINUTE_MS } from '../../common/durations';
import { fillPlaceholders } from '../../common/fillPlaceholders';
import { DEFAULT_BRANDING } from '../../common/zozuri/branding';
import { type ToastTexts, toastTextKeys } from '../../common/zozuri/toastTextKeys';
import english from '../../lang/en-US/meetingToast.json';

const UNDER_WAY_MS = 5 * MINUTE_MS;

/** Returns the toast's texts in the user's language, as sent by the host. Missing texts are in English. */
export function toastWords(given: Partial<ToastTexts> | null): ToastTexts {
  const words = Object.entries(toastTextKeys).map(([word, key]) => {
    // The value is checked at run time because it comes from the host. An empty text counts as
    // missing too.
    const text: unknown = given?.[word as keyof ToastTexts];
    return [word, typeof text === 'string' && text ? text : english[key]];
  });
  return Object.fromEntries(words) as ToastTexts;
}

export function readToastQuery(query: URLSearchParams) {
  const text = (name: string) => query.get(name)?.trim() ?? '';
  // A missing or unreadable number gives NaN, which is not above 0, so the default applies, as it
  // does for 0 and negative numbers.
  const lifeMs = Number.parseInt(text('autoCloseMs'), 10);
  return {
    isAuto: text('mode') === 'auto',
    isPersistent: text('persistent') === '1',
    lifeMs: lifeMs > 0 ? lifeMs : DEFAULT_BRANDING.timing.toastAutoCloseMs,
    otherRecorder: text('otherRecorder'),
    meetingTitle: text('meetingTitle'),
    meetingStartsAt: text('meetingStartsAt'),
    app: text('app'),
  };
}

type ToastQuery = ReturnType<typeof readToastQuery>;

export function toastTitle(query: ToastQuery, words: ToastTexts, app: string, now = Date.now()): string {
  const { meetingTitle: title, meetingStartsAt } = query;
  if (title) {
    // An empty or invalid start time makes the difference NaN. The comparison is then false and
    // the title says that the meeting is starting.
    const isUnderWay = now - Date.parse(meetingStartsAt) > UNDER_WAY_MS;
    return fillPlaceholders(isUnderWay ? words.meetingUnderWay : words.meetingStarting, { title });
  }
  return app ? fillPlaceholders(words.callDetected, { app }) : words.meetingDetected;
}

export function toastSubtitle({ isAuto, otherRecorder }: ToastQuery, words: ToastTexts): string {
  if (!otherRecorder) return isAuto ? words.willCapture : words.takeNotesQuestion;
  // The names arrive as one text, so a comma decides between the wording for one and for several:
  // "A, B" gets the plural.
  if (otherRecorder.includes(',')) {
    return fillPlaceholders(isAuto ? words.otherManyAuto : words.otherManyPrompt, { names: otherRecorder });
  }
  return fillPlaceholders(isAuto ? words.otherOneAuto : words.otherOnePrompt, { name: otherRecorder });
}

export const countdownText = (count: number, words: ToastTexts): string =>
  count === 1 ? words.countdownOne : fillPlaceholders(words.countdownMany, { count });
