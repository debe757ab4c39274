import type { ContractSegment } from '../../../common/zozuri/zozuriRecords';
import type { NewMeeting } from '../service/operations/meetings';

/** A finished recording that the server doesn't have yet, or isn't known to have. */
export interface PendingMeeting {
  transcript: string;
  segments: readonly ContractSegment[];
  durationSec?: number;
  templateId?: string;
  /** Used where the person has typed nothing into the note. */
  notes?: string;
  /** Nobody knows whether this request has reached the server: it is sent again as it was, and has one effect. */
  sent?: {
    request: NewMeeting;
    /** Of typed notes alone: changed ones are another request. */
    html?: string;
  };
}
