/*
 * Puts the server's answer to a section save or an immediate rewrite into the store as a single
 * action.
 */
import { nextRequestNumber } from '../../foundation/session/ChangeLog';
import type { AppDispatch } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { sectionSaveSucceeded } from '../aiNotepadSlice';
import type { SectionName, SectionSaveResult } from '../records/sectionRecords';

export function applySectionSaveResult(
  dispatch: AppDispatch,
  meetingId: Id,
  section: SectionName,
  response: SectionSaveResult | null | undefined,
): void {
  if (!response) return;
  const { section: savedSection, artifacts, action_items: actionItems } = response;
  // The section named in the response takes precedence over the requested one.
  const saved = { meetingId, section: savedSection ?? section, artifacts, asked: nextRequestNumber() };
  // Without action items in the response, the key is left out altogether.
  dispatch(sectionSaveSucceeded({ ...saved, ...(actionItems && { actionItems }) }));
}
