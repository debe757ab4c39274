import { memo, useMemo } from 'react';
import { translateFormat } from '../../foundation/text/translateFormat';
import type { CalendarEventRow } from '../calendarSchemas';
import type { CalendarRangeViewProps } from './CalendarRangeView';
import { dateAt, formatDate, LONG_DAY } from './calendarDates';
import { dayTimeLabel, eventTimeLabel } from './eventLabels';
import { eventsByDay } from './eventsOnDay';
import styles from './MonthView.module.css';
import { sourceTone } from './sourceTone';
import { useDayKeys } from './useDayKeys';

/** Number of events that are visible in a day of the month view. A click on "more" lists all of them. */
const MOST_NAMED = 3;
const PLACES = Array.from({ length: 42 }, (_, place) => `day ${place}`);

interface DayCellProps
  extends Pick<CalendarRangeViewProps, 'sources' | 'zone' | 'canCreate' | 'select' | 'create' | 'day' | 'dayAgenda'> {
  date: string;
  events: readonly CalendarEventRow[];
  isToday: boolean;
  /** True for the one day that can be reached with the Tab key. The other days are reached with the arrow keys. */
  isCurrent: boolean;
}

const DayCell = memo(function DayCell(props: DayCellProps) {
  const { date, events, sources, zone, isToday, canCreate, select, create, day, dayAgenda } = props;
  const tabIndex = props.isCurrent ? 0 : -1;
  const others = events.length - MOST_NAMED;
  return (
    <div className={styles.day} data-day={date}>
      <div className={styles.head}>
        <button
          type="button"
          className={isToday ? styles.today : styles.number}
          aria-label={formatDate(date, LONG_DAY)}
          aria-current={isToday ? 'date' : undefined}
          tabIndex={tabIndex}
          onClick={() => day(date)}
        >
          {Number(date.slice(8))}
        </button>
        {canCreate && (
          <button
            type="button"
            className={styles.add}
            aria-label={translateFormat('calendar_create_on', { date: formatDate(date, LONG_DAY) })}
            tabIndex={tabIndex}
            onClick={() => create(date)}
          >
            +
          </button>
        )}
      </div>
      {/* Each event is only one element, because a full month with more than a hundred events would otherwise be slow to render. */}
      {events.slice(0, MOST_NAMED).map((event) => {
        const time = eventTimeLabel(event, zone);
        return (
          <button
            key={event.key}
            type="button"
            className={`${event.all_day ? styles.allDay : styles.event} ${sourceTone(sources, event.source)}`}
            title={`${event.title} · ${time}`}
            data-time={dayTimeLabel(event, date, zone)}
            tabIndex={tabIndex}
            onClick={() => select(event)}
          >
            {event.title}
          </button>
        );
      })}
      {others > 0 && (
        <button type="button" className={styles.more} tabIndex={tabIndex} onClick={() => dayAgenda(date)}>
          {translateFormat('calendar_more', { count: others })}
        </button>
      )}
    </div>
  );
});

export function MonthView(props: CalendarRangeViewProps & { now: number }) {
  const { days, events, zone, now, sources, canCreate, select, create, day, dayAgenda } = props;
  const byDay = useMemo(() => eventsByDay(events, days, zone), [events, days, zone]);
  const today = dateAt(now, zone);
  const { current, gridProps } = useDayKeys(days, today);
  return (
    <div className={styles.month}>
      <div className={styles.weekdays}>
        {days.slice(0, 7).map((date) => (
          <span key={date}>{formatDate(date, 'ddd')}</span>
        ))}
      </div>
      <div className={styles.days} data-moving-rows {...gridProps}>
        {days.map((date, place) => (
          <DayCell
            // The key doesn't contain the date, so that the next month reuses these cells. Creating new ones takes
            // longer.
            key={PLACES[place]}
            date={date}
            sources={sources}
            zone={zone}
            canCreate={canCreate}
            select={select}
            create={create}
            day={day}
            dayAgenda={dayAgenda}
            events={byDay.get(date) ?? []}
            isToday={date === today}
            isCurrent={date === current}
          />
        ))}
      </div>
    </div>
  );
}
