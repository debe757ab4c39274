import type { Id } from '../../server/endpoints/pathParts';
import type { SectionName } from '../records/sectionRecords';

export const sectionEditKey = (meetingId: Id, section: SectionName): string => `${meetingId}:${section}`;

/** Each block of an outline is revised on its own; of another section only the whole. */
export const sectionRevisionKey = (section: SectionName, blockId?: Id | null): string =>
  section === 'outline' ? `outline:${blockId ?? ''}` : section;
