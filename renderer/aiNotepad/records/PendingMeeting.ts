import type { ContractSegment } from '../../../common/zozuri/zozuriRecords';
import type { NewMeeting } from '../service/operations/meetings';

/** A finished recording that may not have reached the server yet. */
export interface PendingMeeting {
  transcript: string;
  segments: readonly ContractSegment[];
  durationSec?: number;
  templateId?: string;
  /** Notes that the host has sent with the transcript. Used only when the user has typed nothing into the note. */
  notes?: string;
  /**
   * The last request to save this meeting, if it may have reached the server. A retry repeats it unchanged, so that the
   * server creates only one meeting.
   */
  sent?: {
    request: NewMeeting;
    /**
     * Set when nothing was transcribed, so that only the typed text was sent. If the user has changed this text since,
     * a retry must send a new request.
     */
    html?: string;
  };
}
