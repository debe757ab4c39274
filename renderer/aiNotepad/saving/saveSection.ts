import { isWithin } from '../../../common/isWithin';
import { log } from '../../foundation/log/log';
import { atSessionEnd, startSessionTimer, stopSessionTimer, whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppDispatch, AppThunk, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { sectionSaveFailed, sectionSaveStarted } from '../aiNotepadSlice';
import { reloadArtifacts } from '../artifacts/loadArtifacts';
import { hasUnparsedSection, insightSections } from '../detail/insightSections';
import { selectSectionEdit } from '../notepadSelectors';
import { recheckDelay } from '../outbox/recheckDelay';
import type { SectionName } from '../records/sectionRecords';
import { applySectionSaveResult } from '../revisions/applySectionSaveResult';
import { aiNotepadService } from '../service/aiNotepadService';
import type { Token } from '../service/notepadRequest';
import { sectionEditKey } from '../state/sectionKeys';
import { holdsChange, LATEST_RESTORE_MS } from './holdsChange';
import { mergeSectionContents, type SectionDraft } from './mergeSectionContents';

/**
 * Maximum number of times that the app checks whether the server still has a saved section. If text is missing, it is
 * saved again, even after the last check. Otherwise, no further check follows.
 */
const MOST_LOOKS = 4;

/** Names that save requests use for the AI-written sections. The outline is saved in another way. */
export const sectionNameByArtifact = {
  summary: 'summary',
  key_insights: 'insights',
  action_items: 'action_items',
} as const satisfies Record<string, SectionName>;

/** Returns the server's current text of a section. Undefined unless the AI has finished the notes. */
async function readSection(token: Token, meetingId: Id, section: SectionName): Promise<SectionDraft | undefined> {
  const artifacts = await aiNotepadService.getArtifacts(token, meetingId);
  if (artifacts?.status !== 'ready') return undefined;
  // Older servers send the summary as a list of paragraphs.
  if (section === 'summary') return [artifacts.summary ?? ''].flat().join('\n\n');
  if (hasUnparsedSection(artifacts)) throw new Error('a section could not be read');
  return Object.fromEntries(insightSections(artifacts).map(({ key, items }) => [key, items]));
}

interface SentSection {
  was: SectionDraft;
  now: SectionDraft;
  /** Milliseconds since the epoch when the server accepted the text. */
  at: number;
}

/**
 * Saved sections that must be checked again, because a colleague who had loaded an older version can overwrite them.
 */
const sent = new Map<string, SentSection>();
atSessionEnd(() => sent.clear());

/**
 * Called before a section is replaced with another version or rewritten by the AI. Forgets the section's last saved
 * text, because the app would otherwise restore it.
 */
export const forgetSavedSection = (meetingId: Id, section: SectionName): void =>
  void sent.delete(sectionEditKey(meetingId, section));

const wordsOf = (content: SectionDraft): string =>
  typeof content === 'string' ? content : Object.values(content).flat().join('\n');

/**
 * Returns `theirs`, the server's text of a section. If the text that the user last saved is missing there, adds it again,
 * unless it was saved more than `LATEST_RESTORE_MS` ago.
 */
function withSent(key: string, theirs: SectionDraft): SectionDraft {
  const change = sent.get(key);
  if (!change || !isWithin(LATEST_RESTORE_MS, change.at)) return theirs;
  const { was, now } = change;
  const isThere = holdsChange({ base: wordsOf(was), html: wordsOf(now) }, wordsOf(theirs)) ?? true;
  return isThere ? theirs : mergeSectionContents(was, now, theirs);
}

const planLook =
  (meetingId: Id, section: SectionName, looks: number): AppThunk =>
  (dispatch) => {
    const key = sectionEditKey(meetingId, section);
    stopSessionTimer(key);
    startSessionTimer(key, recheckDelay(), () => void dispatch(lookAgain(meetingId, section, looks)));
  };

const send =
  (meetingId: Id, section: SectionName, { was, now }: Partial<SentSection> & Pick<SentSection, 'now'>, looks: number) =>
  async (dispatch: AppDispatch, getState: () => RootState) => {
    const stillSignedIn = whileSignedIn(getState);
    const response = await aiNotepadService.updateMeetingSection(getState().auth.sessionId, meetingId, section, now);
    const key = sectionEditKey(meetingId, section);
    if (stillSignedIn() && was !== undefined && looks > 0) {
      sent.set(key, { was, now, at: Date.now() });
      dispatch(planLook(meetingId, section, looks - 1));
    }
    return response;
  };

const lookAgain =
  (meetingId: Id, section: SectionName, looks: number): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    const key = sectionEditKey(meetingId, section);
    const change = sent.get(key);
    try {
      const theirs = await readSection(sessionId, meetingId, section);
      if (!stillSignedIn() || !change || sent.get(key) !== change) return;
      // A newer save, which also sends this text, is still running. In case it fails, the app checks for the text again
      // later.
      if (selectSectionEdit(getState(), meetingId, section)?.status === 'saving') {
        dispatch(planLook(meetingId, section, looks));
        return;
      }
      const now = theirs === undefined ? theirs : withSent(key, theirs);
      sent.delete(key);
      if (now === undefined || now === theirs) return;
      await dispatch(send(meetingId, section, { was: theirs, now }, looks));
      if (stillSignedIn()) void dispatch(reloadArtifacts(sessionId, meetingId));
    } catch (failure) {
      log.warn('[aiNotepad/saveSection]', 'could not look again', failure);
      // Doesn't check again after an error. By then, a colleague may have deleted the text on purpose, and the check
      // would restore it.
      if (sent.get(key) === change) sent.delete(key);
    }
  };

/**
 * Saves an edited section, merged with changes that others have made meanwhile. If saving fails, the text stays in the
 * editor and on this device.
 */
export const saveSection =
  (meetingId: Id, section: SectionName, content: SectionDraft): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const { sessionId } = getState().auth;
    const base = selectSectionEdit(getState(), meetingId, section)?.base;
    dispatch(sectionSaveStarted({ meetingId, section }));
    try {
      const was = base === null || base === undefined ? undefined : await readSection(sessionId, meetingId, section);
      if (!stillSignedIn()) return;
      const begun = typeof content === 'string' ? base : JSON.parse(base ?? '{}');
      const theirs = was === undefined ? was : withSent(sectionEditKey(meetingId, section), was);
      const now = theirs === undefined ? content : mergeSectionContents(begun, content, theirs);
      const response = await dispatch(send(meetingId, section, { was, now }, MOST_LOOKS));
      if (stillSignedIn()) applySectionSaveResult(dispatch, meetingId, section, response);
    } catch (failure) {
      log.error('[aiNotepad/saveSection]', failure);
      const error = (failure as Error)?.message || 'save_failed';
      if (stillSignedIn()) dispatch(sectionSaveFailed({ meetingId, section, error }));
    }
  };
