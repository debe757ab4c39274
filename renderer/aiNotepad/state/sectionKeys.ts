import type { Id } from '../../server/endpoints/pathParts';
import type { SectionName } from '../records/sectionRecords';

export const sectionEditKey = (meetingId: Id, section: SectionName): string => `${meetingId}:${section}`;

/** The AI rewrites the blocks of an outline one by one, and other sections only as a whole. */
export const sectionRevisionKey = (section: SectionName, blockId?: Id | null): string =>
  section === 'outline' ? `outline:${blockId ?? ''}` : section;
