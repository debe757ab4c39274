/*
 * Lists the events of the given days, with a section for each day that has any and a button for
 * each event. The same row name, made of date and event key, is used for the arrow keys, the tab
 * stop and the row's data attribute, so the three must be changed together. If there are no rows,
 * a placeholder says whether the days are empty, still loading or not fully loaded.
 */
import { CalendarCheck, ChevronRight } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { ListPlaceholder } from '../../foundation/controls/ListPlaceholder';
import { useArrowKeys } from '../../foundation/controls/useArrowKeys';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import styles from './AgendaView.module.css';
import type { CalendarRangeViewProps } from './CalendarRangeView';
import { dateAt, formatDate, LONG_DAY } from './calendarDates';
import { eventTimeLabel } from './eventLabels';
import { eventsByDay } from './eventsOnDay';
import { sourceTone } from './sourceTone';

/** Says "no events" only if all selected calendars have been loaded. Otherwise, events may be missing. */
function EmptyAgenda({ complete, sources, retry }: CalendarRangeViewProps) {
  if (complete) {
    return <ListPlaceholder state="empty" icon={CalendarCheck} text={translator.__('calendar_no_events_range')} />;
  }
  const shown = sources.filter(({ selected }) => selected);
  // Loading comes before trouble: while one selected calendar is still loading, an error of
  // another isn't shown yet.
  if (shown.some(({ loading }) => loading)) return <ListPlaceholder state="loading" />;
  // A partly loaded calendar may have no error text. The general message then stands in for it,
  // and a retry covers both kinds.
  const troubled = shown.filter(({ error, partial }) => error !== null || partial);
  return (
    <ListPlaceholder
      state="failed"
      text={troubled[0]?.error ?? translator.__('calendar_events_missing')}
      onRetry={() => {
        for (const { id } of troubled) retry(id);
      }}
    />
  );
}

export function AgendaView(props: CalendarRangeViewProps & { now: number }) {
  const { days, events, sources, zone, now, select } = props;
  // Follows the calendar's time zone, and `now` is a prop, so the heading for today moves on when
  // a later time is passed in after midnight.
  const today = dateAt(now, zone);
  const byDay = eventsByDay(events, days, zone);
  // The date keeps rows apart if an event is listed on two days: key "a1" gives "2024-09-06 a1"
  // and "2024-09-07 a1". The order is that of the screen, day by day.
  const rows = days.flatMap((date) => (byDay.get(date) ?? []).map(({ key }) => `${date} ${key}`));
  const { isTabStop, listProps } = useArrowKeys<HTMLDivElement>({ keys: rows });
  // Must stay below `useArrowKeys`, because React needs the same hooks in each render, also when
  // the agenda is empty.
  if (rows.length === 0) return <EmptyAgenda {...props} />;
  return (
    // The key creates a new element for other dates, so that they start at the top.
    <div key={days[0]} className={styles.agenda} data-moving-rows {...listProps}>
      {days.map((date) => {
        // A day without events gets no heading, so the dates on the screen can have gaps.
        const onDay = byDay.get(date) ?? [];
        const name = formatDate(date, LONG_DAY);
        return onDay.length === 0 ? null : (
          <section key={date} aria-label={name}>
            <h3 className={date === today ? styles.today : undefined}>
              {date === today ? translateFormat('calendar_day_today', { day: name }) : name}
            </h3>
            {onDay.map((event) => (
              <button
                key={event.key}
                type="button"
                className={`${styles.event} ${sourceTone(sources, event.source)}`}
                data-arrow-row={`${date} ${event.key}`}
                tabIndex={isTabStop(`${date} ${event.key}`) ? 0 : -1}
                onClick={() => select(event)}
              >
                <span className={styles.time}>{eventTimeLabel(event, zone)}</span>
                <span className={styles.about}>
                  <span className={styles.title}>{event.title}</span>
                  <small>{[event.location, event.source_label].filter(Boolean).join(' · ')}</small>
                </span>
                <Icon icon={ChevronRight} size={16} />
              </button>
            ))}
          </section>
        );
      })}
    </div>
  );
}
