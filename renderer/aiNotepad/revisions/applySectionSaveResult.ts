import type { AppDispatch } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { sectionSaveSucceeded } from '../aiNotepadSlice';
import type { SectionName, SectionSaveResult } from '../records/sectionRecords';

/** Shows what the server has made of a section. */
export function applySectionSaveResult(
  dispatch: AppDispatch,
  meetingId: Id,
  section: SectionName,
  answer: SectionSaveResult | null | undefined,
): void {
  if (!answer) return;
  const { section: answered, artifacts, action_items: actionItems } = answer;
  dispatch(
    sectionSaveSucceeded({ meetingId, section: answered ?? section, artifacts, ...(actionItems && { actionItems }) }),
  );
}
