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
  /** Empty if the server has not sent who may see the event. */
  visibility: string;
  /** Used only for new events. */
  inviteeIds: string[];
}

/** The values that a new event already has when the editor opens, for example the time that the user has clicked. */
export type ProposedEvent = Pick<EventDraft, 'title' | 'description' | 'start' | 'end' | 'allDay' | 'timeZone'>;

export interface CalendarPerson {
  id: string;
  name: string;
}
