/** An event as it is being written. */
export interface EventDraft {
  title: string;
  description: string;
  /**
   * What a clock in `timeZone` shows, to the minute and without an offset, as 2024-09-06T09:00. Of an all-day event the dates
   * of its first and its last day.
   */
  start: string;
  end: string;
  allDay: boolean;
  timeZone: string;
  location: string;
  /** Empty while the server hasn't told it. */
  visibility: string;
  /** For a new event alone. */
  inviteeIds: string[];
}

/** What another view proposes for a new event. */
export type ProposedEvent = Pick<EventDraft, 'title' | 'description' | 'start' | 'end' | 'allDay' | 'timeZone'>;

export interface CalendarPerson {
  id: string;
  name: string;
}
