/*
 * Loads the stored versions of a meeting's section, puts an earlier version back, and finds out
 * which sections a person wrote last. Loading and restoring report their start and their outcome
 * to the store, and the dialog state follows from these actions. Both take a check of the session
 * before their first request and drop the answer if the user has signed out meanwhile. Restoring
 * an outline also waits for its pending saves, because it replaces the text that they carry.
 */
import { log } from '../../foundation/log/log';
import { whileSignedIn } from '../../foundation/session/sessionLife';
import type { AppThunk } from '../../foundation/store/store';
import { showToast } from '../../foundation/utils/showToast';
import type { Id } from '../../server/endpoints/pathParts';
import {
  sectionRevisionDismissed,
  sectionSaveFailed,
  sectionSaveStarted,
  sectionVersionsClosed,
  sectionVersionsLoaded,
  sectionVersionsRequested,
} from '../aiNotepadSlice';
import { selectSectionRevision } from '../notepadSelectors';
import type { SectionName } from '../records/sectionRecords';
import { applySectionSaveResult } from '../revisions/applySectionSaveResult';
import { aiNotepadService } from '../service/aiNotepadService';
import { isOutlineLocallyEdited } from '../state/outlineEdit';
import { endOutlineSaves } from './saveOutline';
import { forgetSavedSection } from './saveSection';

export const loadSectionVersions =
  (meetingId: Id, section: SectionName): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    dispatch(sectionVersionsRequested({ meetingId, section }));
    const response = await aiNotepadService
      .getSectionVersions(getState().auth.sessionId, meetingId, section)
      .catch((failure) => {
        log.error('[aiNotepad/loadSectionVersions]', failure);
        return undefined;
      });
    // A failed request gives null, while a section without history gives an empty list, so the two
    // cases stay distinguishable in the store.
    if (stillSignedIn()) dispatch(sectionVersionsLoaded({ meetingId, section, versions: response?.versions ?? null }));
  };

export const restoreSectionVersionAsync =
  (
    meetingId: Id,
    section: SectionName,
    versionId: Id,
    { dismissBlockId = null }: { dismissBlockId?: string | null } = {},
  ): AppThunk<Promise<void>> =>
  async (dispatch, getState) => {
    const stillSignedIn = whileSignedIn(getState);
    const isOutline = section === 'outline';
    // Must come before the request. A recently saved section may be saved again when its text
    // disappears from the server, and a restore makes it disappear.
    if (!isOutline) forgetSavedSection(meetingId, section);
    dispatch(sectionSaveStarted({ meetingId, section }));
    try {
      if (isOutline) await dispatch(endOutlineSaves(meetingId));
      if (!stillSignedIn()) return;
      // Text that couldn't be saved isn't in the version history, so the restored version would replace it for good.
      if (isOutline && isOutlineLocallyEdited(getState().aiNotepad, meetingId)) throw new Error('unsaved outline');
      const response = await aiNotepadService.restoreSectionVersion(getState().auth.sessionId, meetingId, versionId);
      if (!stillSignedIn()) return;
      applySectionSaveResult(dispatch, meetingId, section, response);
      dispatch(sectionVersionsClosed({ meetingId, section }));
      // A revision of an outline belongs to one block, so without a block ID no outline revision
      // is dismissed. Other sections have one revision for the whole section, looked up with null.
      const blockId = isOutline ? dismissBlockId : null;
      const revision = selectSectionRevision(getState(), meetingId, section, blockId);
      if ((!isOutline || blockId) && revision && revision.status !== 'pending')
        dispatch(sectionRevisionDismissed({ meetingId, section, blockId }));
    } catch (failure) {
      log.error('[aiNotepad/restoreSectionVersion]', failure);
      // An outline that is still unsaved arrives here as 'unsaved outline'. The failure ends here,
      // so callers don't see a rejected promise.
      const error = (failure as Error)?.message || 'save_failed';
      if (!stillSignedIn()) return;
      dispatch(sectionSaveFailed({ meetingId, section, error }));
      showToast('ai_notepad_section_restore_failed', 'error');
    }
  };

/** Returns the sections whose latest version was written by a user, not by the AI. */
export const editedSections =
  (meetingId: Id, sections: readonly SectionName[]): AppThunk<Promise<SectionName[]>> =>
  async (_dispatch, getState) => {
    const { sessionId } = getState().auth;
    const isEdited = async (section: SectionName) => {
      // Catches failures for each section separately. One failed request would otherwise reject
      // Promise.all and lose the answers for the other sections.
      try {
        const response = await aiNotepadService.getSectionVersions(sessionId, meetingId, section);
        return response?.versions[0]?.change_type === 'manual';
      } catch (failure) {
        log.error('[aiNotepad/editedSections]', failure);
        return false;
      }
    };
    const edited = await Promise.all(sections.map(isEdited));
    return sections.filter((_section, at) => edited[at]);
  };
