import type { Id } from '../../server/endpoints/pathParts';
import type { SectionName } from '../records/sectionRecords';

export const sectionEditKey = (meetingId: Id, section: SectionName): string => `${meetingId}:${section}`;

/** Returns the key of a text that the AI rewrites: a single block of the outline, or another section as a whole. */
export const sectionRevisionKey = (section: SectionName, blockId?: Id | null): string =>
  section === 'outline' ? `outline:${blockId ?? ''}` : section;
