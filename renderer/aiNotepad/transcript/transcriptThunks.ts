import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import { transcriptNotReady, transcriptSegmentsLoaded, transcriptSpeakersRenamed } from '../aiNotepadSlice';
import { selectTranscriptSegments } from '../notepadSelectors';
import type { NotepadTranscript, TranscriptSegment } from '../records/transcriptRecords';
import { apiErrorMessage } from '../service/AiNotepadApiError';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import type { SegmentPaging } from '../service/operations/aiOutput';
import { sharedLoads } from '../sharedLoads';
import type { MeetingTranscriptSegment } from '../state/contentState';

const MAX_PAGES = 50;

/**
 * Returns a function that adds the speakers' names to a page of the transcript. The function remembers the names,
 * because some are only sent with an earlier page.
 */
function speakerNamer() {
  const names = new Map<string, string>();
  const nameSpeaker = (speaker: unknown): MeetingTranscriptSegment['speaker'] => {
    if (typeof speaker !== 'string' && typeof speaker !== 'number')
      return speaker as MeetingTranscriptSegment['speaker'];
    return { id: String(speaker), name: names.get(String(speaker)) || String(speaker) };
  };
  const toShown = ({ id, t, speaker, ...rest }: TranscriptSegment): MeetingTranscriptSegment => ({
    ...rest,
    id: String(id),
    ...(t != null && { t: String(t) }),
    speaker: nameSpeaker(speaker),
  });
  return ({ speakers, segments }: NotepadTranscript): MeetingTranscriptSegment[] => {
    for (const { id, name } of speakers) names.set(String(id), name);
    return segments.map(toShown);
  };
}

const loads = sharedLoads<void>();

/** Loads the pages of a transcript that follow the first one. */
async function readOn(token: Token, id: Id, first: NotepadTranscript, name: ReturnType<typeof speakerNamer>) {
  const segments = name(first);
  let meta = first.meta;
  let pages = 1;
  while (meta?.has_more && meta.next_cursor && pages < MAX_PAGES) {
    const cursor = meta.next_cursor;
    const page = await aiNotepadService.getTranscript(token, id, { cursor });
    if (!page?.ready) break;
    pages += 1;
    segments.push(...name(page));
    meta = page.meta;
    // Stops if the server returns the same cursor again. Otherwise, the same lines would be added many times.
    if (meta?.next_cursor && meta.next_cursor <= cursor) break;
  }
  if (meta?.has_more) log.warn('[aiNotepad/loadTranscript]', 'transcript pagination did not drain', id, pages);
  return segments;
}

export interface TranscriptOptions extends SegmentPaging {
  page?: number;
  replace?: boolean;
}

/** Loads the whole transcript of a note, or a single page if one is requested. Never rejects. */
export const loadTranscriptAsync =
  (token: Token, meetingId: Id, options: TranscriptOptions = {}): AppThunk<Promise<void>> =>
  (dispatch, getState) => {
    const { replace, page, ...paging } = options;
    const { cursor = null, limit = null, full = null, perPage = null } = paging;
    const key = JSON.stringify([String(meetingId), cursor, limit, full, perPage, replace ?? null]);
    return loads.join(key, async () => {
      const stillSignedIn = whileSignedIn(getState);
      try {
        const isPaged = [page, cursor, limit, full, perPage].some((given) => given != null);
        const transcript = await aiNotepadService.getTranscript(token, meetingId, isPaged ? paging : { full: true });
        if (!stillSignedIn()) return;
        if (!transcript?.ready) {
          dispatch(transcriptNotReady({ meetingId }));
          return;
        }
        const name = speakerNamer();
        const segments = isPaged ? name(transcript) : await readOn(token, meetingId, transcript, name);
        if (!stillSignedIn()) return;
        dispatch(transcriptSegmentsLoaded({ meetingId, segments, cursor: null, replace: replace ?? !isPaged }));
      } catch (failure) {
        log.error('[aiNotepad/loadTranscript]', failure);
      }
    });
  };

/**
 * Stores a transcript that the server has sent together with its note. Returns false when the transcript is incomplete.
 * The caller must then load the whole transcript.
 */
export function applyTranscriptAnswer(dispatch: AppDispatch, meetingId: Id, transcript: NotepadTranscript): boolean {
  if (transcript.ready && transcript.meta?.has_more) return false;
  if (!transcript.ready) dispatch(transcriptNotReady({ meetingId }));
  else {
    const segments = speakerNamer()(transcript);
    dispatch(transcriptSegmentsLoaded({ meetingId, segments, cursor: null, replace: true }));
  }
  return true;
}

/** Shows the new name of a speaker immediately. If the name can't be saved, shows the old one again. */
export const renameTranscriptSpeaker =
  (meetingId: Id, speakerId: string, typed: string): AppThunk<Promise<boolean>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const ofSpeaker = ({ speaker }: MeetingTranscriptSegment) => String(speaker?.id) === String(speakerId);
    const former = selectTranscriptSegments(getState(), meetingId).find(ofSpeaker)?.speaker?.name;
    const name = typed.trim();
    const show = (shown: string) =>
      dispatch(transcriptSpeakersRenamed({ meetingId, speakers: [{ id: speakerId, name: shown }] }));
    if (name) show(name);
    try {
      const { sessionId } = getState().auth;
      const response = await aiNotepadService.renameTranscriptSpeaker(sessionId, meetingId, speakerId, name);
      if (response?.speakers && stillSignedIn())
        dispatch(transcriptSpeakersRenamed({ meetingId, speakers: response.speakers }));
      return true;
    } catch (failure) {
      log.error('[aiNotepad/renameTranscriptSpeaker]', failure);
      if (!stillSignedIn()) return false;
      if (former) show(former);
      showToast(apiErrorMessage(failure) || 'ai_notepad_speaker_rename_failed', 'error');
      return false;
    }
  };
