import type { Id } from '../../server/endpoints/pathParts';
import { noteHtmlToPlainText } from '../noteText/convertNoteText';
import { hasUnshownParts } from '../noteText/unshownParts';
import type { NotepadMeeting } from '../records/meetingRecords';
import { AiNotepadApiError } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import { holdsChange, joinNoteTexts } from './joinNoteTexts';
import type { KeptText } from './KeptText';

/** `isJoined`: somebody else's words are in the text too. */
type Settled =
  /** The server was seen to have all of it. */
  | { kind: 'there'; text: string; isJoined: boolean }
  | { kind: 'sent'; text: string; isJoined: boolean; markdown: string | null; savedAt: string }
  /** Somebody else changed the note while the person was offline. Nothing was sent. */
  | { kind: 'apart'; server: NotepadMeeting };

const hasWords = (html: string) => Boolean(noteHtmlToPlainText(html)) || /<img\b/i.test(html) || hasUnshownParts(html);
const sameWords = (one: string, other: string) => noteHtmlToPlainText(one) === noteHtmlToPlainText(other);

/** A plain text marks its headings and lists. In an editor its first line soon becomes a real heading. */
const isPlainText = (html: string) => /<p>(?:#{1,3}|-|\d+\.|\[[ x]\]) /.test(html) && !/<(?!\/?p>|br>)/.test(html);
/** A server makes headings and lists of the marks in a plain text. Anything else has been put there by somebody. */
const hasAdditions = (html: string) => /<(?!(?:\/?(?:h\d|p|[ou]l|li)(?: data-list="\w+")?|br)>)/.test(html);

/** The server has only given a plain text its form: nobody has changed the note. */
const isOnlyFormed = (base: string, server: string) =>
  isPlainText(base) && !hasAdditions(server) && sameWords(base, server);

/** What the person has written of a note and the server was never given, as one text; null when there is nothing. */
export function unsentText(texts: readonly KeptText[]): string | null {
  const unsent = texts.filter(({ sent }) => !sent);
  const text = unsent.reduce((joined, { base, html }) => joinNoteTexts(base, html, joined), unsent[0]?.base ?? '');
  return hasWords(text) ? text : null;
}

/**
 * Brings changes of one note, in the order in which they were made, into what the server has of it now. Before they are
 * sent, `beforeSending` writes down that they may be there from now on: the page can end before the answer. It learns which
 * of them are missing there.
 */
export async function settleNoteTexts(
  token: Token,
  id: Id,
  texts: readonly KeptText[],
  beforeSending: (missing: readonly KeptText[]) => Promise<unknown> = async () => {},
): Promise<Settled> {
  const meeting = await aiNotepadService.getMeeting(token, id);
  if (!meeting) throw new AiNotepadApiError('unknown_error', 'the note could not be read');
  const found = meeting.notes_html ?? '';
  const server = hasWords(found) ? found : '';
  const missing: KeptText[] = [];
  const text = texts.reduce((joined, change, at) => {
    const { base, html, sent, isTried } = change;
    const isThere = (sent || isTried) && (holdsChange(change, joined, texts.slice(at + 1)) ?? sent);
    if (isThere) return joined;
    missing.push(change);
    return isOnlyFormed(base, joined) ? html : joinNoteTexts(base, html, joined);
  }, server);
  const isJoined = text !== texts.at(-1)?.html;
  if (text === server) return { kind: 'there', text: found, isJoined };
  const [first] = texts;
  const isChangedByOthers = !sameWords(server, first?.base ?? '');
  if (isChangedByOthers && texts.some(({ offline, sent }) => offline && !sent))
    return { kind: 'apart', server: meeting };
  await beforeSending(missing);
  const answer = await aiNotepadService.updateMeetingNotes(token, id, text);
  return {
    kind: 'sent',
    text: answer?.notes_html ?? text,
    isJoined,
    markdown: answer?.notes ?? null,
    savedAt: answer?.saved_at ?? new Date().toISOString(),
  };
}
