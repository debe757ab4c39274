import type { Id } from '../../server/endpoints/pathParts';
import { noteHtmlToPlainText } from '../noteText/convertNoteText';
import { hasPictures } from '../noteText/unsupportedParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import { wordsOf } from './diffByLine';
import { holdsChange } from './holdsChange';
import { loadCurrentVersion } from './loadCurrentVersion';
import { mergeNoteTexts } from './mergeNoteTexts';
import { isShortOutage } from './outages';
import { rememberOwnLines } from './ownLines';
import type { UnconfirmedText } from './UnconfirmedText';

/**
 * The server's text before and after each sent change, keyed by the user's own change. The user's own texts may lack the
 * words of others, so they wouldn't show which words a colleague has overwritten.
 */
type SentChanges = ReadonlyMap<UnconfirmedText, Pick<UnconfirmedText, 'base' | 'html'>>;

/** `isJoined` is true when the text also contains changes by others, or from the user's other windows. */
type Settled =
  /** The server already has all changes. */
  | { kind: 'there'; text: string; isJoined: boolean }
  | { kind: 'sent'; text: string; isJoined: boolean; markdown: string | null; savedAt: string; changes: SentChanges }
  /**
   * Somebody else has changed the note while the user was offline. Nothing was sent, because the user's text must
   * become a separate note.
   */
  | { kind: 'apart'; server: NotepadMeeting };

const hasWords = (html: string) => Boolean(noteHtmlToPlainText(html)) || hasPictures(html);
const sameWords = (one: string, other: string) => noteHtmlToPlainText(one) === noteHtmlToPlainText(other);

/**
 * True for HTML in which headings and lists are still written as Markdown, for example `<p># Plan</p>`. Text from the
 * editor usually begins with a real heading.
 */
const isPlainText = (html: string) => /<p>(?:#{1,3}|-|\d+\.|\[[ x]\]) /.test(html) && !/<(?!\/?p>|br>)/.test(html);
/**
 * True when the HTML has more than the headings and lists that the server makes from plain text. In that case, somebody
 * has edited the note.
 */
const hasAdditions = (html: string) => /<(?!(?:\/?(?:h\d|p|[ou]l|li)(?: data-list="\w+")?|br)>)/.test(html);

/** True when the server has only converted a plain text to headings and lists, and nobody has changed the note. */
const isOnlyFormed = (base: string, server: string) =>
  isPlainText(base) && !hasAdditions(server) && sameWords(base, server);

/**
 * Maximum number of times that a change is sent again. Without a limit, two users who change the same word at the same
 * time would undo each other's change for ever. With a lower limit, ticks and corrected words would be lost while several
 * users write on a slow network.
 */
const MOST_RESTORED = 6;
/** Higher limit for changes that add words or images, because these would be lost. */
const MOST_RESTORED_ADDITIONS = 20;

const isFromLongOutage = ({ offline, offlineSince, sent }: UnconfirmedText) =>
  offline && !sent && !isShortOutage(offlineSince ?? 0);

const countWordsAndImages = (html: string) => wordsOf(html).length + html.split('<img').length - 1;
const mostRestored = ({ base, html }: UnconfirmedText) =>
  countWordsAndImages(html) > countWordsAndImages(base) ? MOST_RESTORED_ADDITIONS : MOST_RESTORED;

/** Joins the texts that aren't marked as `sent`. Null when the result is empty. */
export function unsentText(texts: readonly UnconfirmedText[]): string | null {
  const unsent = texts.filter(({ sent }) => !sent);
  const text = unsent.reduce((joined, { base, html }) => mergeNoteTexts(base, html, joined), unsent[0]?.base ?? '');
  return hasWords(text) ? text : null;
}

/**
 * Merges the user's changes, the oldest first, into the server's current text of a note, and sends the result.
 * `beforeSending` receives the changes that the server lacks. It must mark them as possibly sent, because the page may
 * close before the response arrives.
 */
export async function mergeAndSendNote(
  token: Token,
  id: Id,
  texts: readonly UnconfirmedText[],
  beforeSending: (missing: readonly UnconfirmedText[]) => Promise<unknown> = async () => {},
): Promise<Settled> {
  const meeting = await loadCurrentVersion(() => aiNotepadService.getMeeting(token, id));
  if (!meeting) throw new AiNotepadApiError('unknown_error', 'the note could not be read');
  const found = meeting.notes_html ?? '';
  const server = hasWords(found) ? found : '';
  const missing: UnconfirmedText[] = [];
  const changes = new Map<UnconfirmedText, Pick<UnconfirmedText, 'base' | 'html'>>();
  // If the server has exactly the text after one of the changes, it has this change (`latest`) and those on which it builds
  // (from `first` on). Later changes without a response never arrived. Earlier ones, from another window, may be missing.
  // Changes that were never sent don't count: if the user has undone a deletion that never arrived, the undo leads to the
  // same text.
  const latest = texts.findLastIndex(({ html, sent, isTried }) => (sent || isTried) && html === server);
  let first = latest;
  while (first > 0 && texts[first - 1]?.html === texts[first]?.base) first -= 1;
  const lastWords = new Set(wordsOf(texts.at(-1)?.html ?? ''));
  /** True when nobody else has changed the note since the user's first change. */
  const isOwnText = latest >= 0 || texts[0]?.base === server;
  const text = texts.reduce((joined, change, at) => {
    const { base, html, sent, isTried, restored = 0 } = change;
    const isResent = sent || isTried;
    // A change that was never sent can't have undone this one on the server. If the user has cut a line and pasted it only
    // now, and a colleague has restored the old line meanwhile, the line would otherwise appear twice.
    const later = texts.slice(at + 1).filter((next) => next.sent || next.isTried);
    const isHeld = (next: readonly UnconfirmedText[]) => holdsChange(change, joined, next, meeting.updated_at) ?? sent;
    // The server may lack later changes: those without a response may not have arrived, and a colleague may have
    // overwritten the others. It then still has the text before them.
    const isFound = () => isHeld(later) || isHeld(later.filter((next) => next.sent)) || isHeld([]);
    const hasArrived = first <= at && at <= latest;
    const isLost = !sent && isOwnText && at > latest;
    const isThere = isResent && (hasArrived || (!isLost && isFound()));
    // The server's text lacks this change because of later ones. If they have undone it, it is stored as a change without
    // effect. Otherwise, the next check would send it again. If the user's latest text still has some of its new words, the
    // next check needs the change to restore them.
    if (isThere && !sent && holdsChange(change, joined) === false) {
      const oldWords = new Set(wordsOf(base));
      const isUndone = !wordsOf(html).some((word) => lastWords.has(word) && !oldWords.has(word));
      if (isUndone) changes.set(change, { base: joined, html: joined });
    }
    if (isThere || (sent && restored >= mostRestored(change))) return joined;
    missing.push(change);
    rememberOwnLines(base, html);
    const merged = isOnlyFormed(base, joined) ? html : mergeNoteTexts(base, html, joined, isResent);
    changes.set(change, { base: joined, html: merged });
    return merged;
  }, server);
  const isJoined = text !== texts.at(-1)?.html;
  if (text === server) return { kind: 'there', text: found, isJoined };
  // If nobody else has changed the note, the server has the text before one of the user's changes.
  const isChangedByOthers = !texts.some(({ base }) => sameWords(server, base));
  if (isChangedByOthers && missing.some(isFromLongOutage)) return { kind: 'apart', server: meeting };
  await beforeSending(missing);
  const response = await aiNotepadService.updateMeetingNotes(token, id, text);
  return {
    kind: 'sent',
    text: response?.notes_html ?? text,
    isJoined,
    markdown: response?.notes ?? null,
    savedAt: response?.saved_at ?? new Date().toISOString(),
    changes,
  };
}
