import type { Id } from '../../server/endpoints/pathParts';
import type { SectionName } from '../records/sectionRecords';

export const sectionEditKey = (meetingId: Id, section: SectionName): string => `${meetingId}:${section}`;

/** Blocks of an outline are revised one by one, other sections only as a whole. */
export const sectionRevisionKey = (section: SectionName, blockId?: Id | null): string =>
  section === 'outline' ? `outline:${blockId ?? ''}` : section;
