/** The values of an event in the editor. */
export interface EventDraft {
  title: string;
  description: string;
  /**
   * Local time in `timeZone`, such as 2024-09-06T09:00. For all-day events, the dates of the first and the last day.
   */
  start: string;
  end: string;
  allDay: boolean;
  timeZone: string;
  location: string;
  /** Empty if the server has not sent the event's visibility. */
  visibility: string;
  /** Used only for new events. */
  inviteeIds: string[];
}

/** The values that another view proposes for a new event. */
export type ProposedEvent = Pick<EventDraft, 'title' | 'description' | 'start' | 'end' | 'allDay' | 'timeZone'>;

export interface CalendarPerson {
  id: string;
  name: string;
}
