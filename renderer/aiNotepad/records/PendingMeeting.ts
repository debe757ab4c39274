import type { ContractSegment } from '../../../common/zozuri/zozuriRecords';
import type { NewMeeting } from '../service/operations/meetings';

/** A finished recording that may not have reached the server yet. */
export interface PendingMeeting {
  transcript: string;
  segments: readonly ContractSegment[];
  durationSec?: number;
  templateId?: string;
  /** Notes that the host has sent. Used when the user has typed nothing into the note. */
  notes?: string;
  /**
   * The last request, if it may have reached the server. It is repeated unchanged, so that it takes effect only once.
   */
  sent?: {
    request: NewMeeting;
    /** Text of the typed notes, if they were sent because nothing was transcribed. Changed notes need a new request. */
    html?: string;
  };
}
