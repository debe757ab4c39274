/*
 * Lists the events of the drawer's date as buttons, or a short text if that day has none. A click
 * hands the whole event to the drawer, which opens it.
 */
import { translator } from '../../foundation/text/translator';
import type { CalendarModel } from '../calendarModel';
import { eventWhenLabel } from '../views/eventLabels';
import { eventsOnDay } from '../views/eventsOnDay';
import { sourceTone } from '../views/sourceTone';
import styles from './DrawerLists.module.css';
import type { CalendarDrawerModel } from './useCalendarDrawer';

export function DayEventsList({ drawer, model }: { drawer: CalendarDrawerModel; model: CalendarModel }) {
  const { events, zone, sources } = model;
  // The date is plain text, so a zone is needed to tell which events fall on it. The labels below
  // use the same zone.
  const onDay = eventsOnDay(events, drawer.date, zone);
  if (onDay.length === 0) return <p className={styles.empty}>{translator.__('calendar_no_events_day')}</p>;
  return (
    <div className={styles.list} data-moving-rows>
      {onDay.map((event) => (
        <button
          key={event.key}
          type="button"
          className={sourceTone(sources, event.source)}
          onClick={() => drawer.openCalendarEvent(event)}
        >
          <span>{event.title}</span>
          <small>{eventWhenLabel(event, zone)}</small>
          <small>{event.source_label}</small>
        </button>
      ))}
    </div>
  );
}
