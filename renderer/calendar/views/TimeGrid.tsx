/*
 * Draws one or more days as columns of 24 hour slots, below a header with a button for each date
 * and the all-day events. `TimeGrid` sorts the events by day, puts the all-day ones in the header
 * and hands each day's list to a `DayColumn`, which places events by the result of
 * `layoutTimedEvents`. `useTimeGridKeys` decides which day and hour the Tab key reaches, and the
 * header and the columns both take their tab indexes from it. The changing `now` moves the line
 * for the current time, but the grid scrolls by itself only when its range or zone changes.
 */
import { useElementSize } from '@mantine/hooks';
import { type CSSProperties, memo, type RefObject, useEffect, useMemo, useRef } from 'react';
import { DAY_MS, HOUR_MS, MINUTE_MS } from '../../../common/durations';
import { zonedClock } from '../../foundation/dates/zonedClock';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { CalendarEventRow } from '../calendarSchemas';
import type { CalendarRangeViewProps } from './CalendarRangeView';
import {
  clockOfDate,
  dateAt,
  formatClock,
  formatDate,
  instantOfLocal,
  LONG_DAY,
  timeLabel,
  zoneAbbreviation,
} from './calendarDates';
import { eventTimes } from './eventLabels';
import { eventsByDay } from './eventsOnDay';
import { layoutTimedEvents } from './layoutTimedEvents';
import { sourceTone } from './sourceTone';
import styles from './TimeGrid.module.css';
import { slotKey, useTimeGridKeys } from './useTimeGridKeys';

/** Minute of the day to which the grid scrolls if it doesn't show today: 7 o'clock. */
const MORNING = 420;
/**
 * `titleLines` divides by this and leaves one line for the time. An event 60 pixels high gets
 * floor(52 / 16) - 1 = 2 title lines. One of 30 pixels would get 0, which is raised to 1.
 */
const LINE = 16;
/** Height in pixels below which an event has room for only one line. */
const TWO_LINES = 40;
/** How many lines of an event's title fit above its time. */
const titleLines = (height: number) => Math.max(1, Math.floor((height - 8) / LINE) - 1);
/**
 * These are local hours, the same for each day, so a day on which the clock changes has 24 slots
 * too.
 */
const hours = Array.from({ length: 24 }, (_, hour) => hour);

interface DayColumnProps extends Pick<CalendarRangeViewProps, 'sources' | 'zone' | 'canCreate' | 'select' | 'create'> {
  date: string;
  /**
   * The day's whole list, including all-day events, because `TimeGrid` filters only what it shows
   * in the header.
   */
  events: readonly CalendarEventRow[];
  /**
   * The hour that can be reached with the Tab key. Null for all days but one, because the arrow keys reach the other
   * days.
   */
  tabStop: number | null;
}

/**
 * `memo` skips a column while its props keep their identity. `now` isn't one of them, so a new
 * minute doesn't by itself redraw the slots and events.
 */
const DayColumn = memo(function DayColumn(props: DayColumnProps) {
  const { date, events, sources, zone, canCreate, select, create, tabStop } = props;
  return (
    <>
      {hours.map((hour) => (
        <button
          key={hour}
          type="button"
          className={styles.slot}
          data-slot={slotKey(date, hour)}
          aria-label={translateFormat('calendar_create_at', { date: formatDate(date, LONG_DAY), hour })}
          tabIndex={hour === tabStop ? 0 : -1}
          disabled={!canCreate}
          onClick={() => create(date, hour)}
        />
      ))}
      {layoutTimedEvents(events, date, zone).map(({ event, top, height, column, columns }) => {
        // These are the event's own times, not those of the part inside this column. An event from
        // 11 PM to 1 AM shows both times on both days.
        const [from, to] = eventTimes(event, zone);
        return (
          <button
            key={event.key}
            type="button"
            className={`${styles.event} ${height < TWO_LINES ? styles.short : ''} ${sourceTone(sources, event.source)}`}
            style={{
              top,
              height,
              left: `${(column / columns) * 100}%`,
              width: `${100 / columns}%`,
            }}
            title={`${event.title} · ${from} – ${to}`}
            tabIndex={tabStop === null ? -1 : 0}
            onClick={() => select(event)}
          >
            <span>
              <strong style={{ WebkitLineClamp: titleLines(height) }}>{event.title}</strong>{' '}
              <small>
                <time>{from}</time> <time>– {to}</time>
              </small>
            </span>
          </button>
        );
      })}
    </>
  );
});

/**
 * Scrolls to `minute` whenever the grid changes to other dates. A hidden grid can't scroll, so it scrolls when it
 * becomes visible.
 */
function useFirstScroll(grid: RefObject<HTMLElement | null>, shown: string, minute: number): void {
  const wanted = useRef(minute);
  // Updated on each render, so that the effect and its observer read the latest minute although
  // the effect doesn't depend on it. As a dependency, `minute` would pull the user back to the
  // current time again and again.
  wanted.current = minute;
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls once for each range, not whenever the time changes
  useEffect(() => {
    const element = grid.current;
    if (!element) return;
    const observer = new ResizeObserver(() => {
      // A hidden grid has no height and would ignore the scroll position, so the observer stays
      // connected until there is one.
      if (element.clientHeight === 0) return;
      element.scrollTop = wanted.current;
      observer.disconnect();
    });
    // Scrolls a visible grid at once. For a hidden one this has no effect, and the observer does
    // it later.
    element.scrollTop = wanted.current;
    // `observe` reports the size once even if nothing is resized. A visible grid therefore
    // disconnects right after that first report, and later resizing doesn't move it.
    observer.observe(element);
    // Drops an observer that is still waiting when the range changes or the grid is removed.
    return () => observer.disconnect();
  }, [grid, shown]);
}

function CurrentTime({ now, zone }: { now: number; zone: string }) {
  // The clock is local time stored as if it were UTC, so its remainder by `DAY_MS` is the time
  // since local midnight. 13:45:30 gives a `top` of 825 pixels.
  const clock = zonedClock(now, zone);
  const time = `${timeLabel(clock)} ${zoneAbbreviation(now, zone)}`;
  return (
    <div
      className={styles.now}
      style={{ top: Math.floor((clock % DAY_MS) / MINUTE_MS) }}
      role="img"
      aria-label={translateFormat('calendar_current_time', { time })}
    />
  );
}

/** Shows a day or a week by hours. One minute is one pixel high. */
export function TimeGrid(props: CalendarRangeViewProps & { now: number }) {
  const { view, days, events, zone, now, sources, canCreate, select, create, day } = props;
  const grid = useRef<HTMLDivElement>(null);
  // The header grows with the number of all-day events, so its measured height is passed to the
  // stylesheet as `--head`.
  const head = useElementSize();
  // Keeps the same array for each day until the events, days or zone change. New arrays on each
  // tick of `now` would defeat the `memo` of `DayColumn`.
  const byDay = useMemo(() => eventsByDay(events, days, zone), [events, days, zone]);
  const today = dateAt(now, zone);
  const { tabStopOn, gridProps } = useTimeGridKeys(days, today);
  // The date button and the all-day events of a day can be reached with Tab only if that day holds
  // the tab stop.
  const tabIndexOn = (date: string) => (tabStopOn(date) === null ? -1 : 0);
  const minutesNow = Math.floor((zonedClock(now, zone) % DAY_MS) / MINUTE_MS);
  // Leaves an hour visible above the current time: at 9:15 the grid scrolls to 555 - 60 = 495. In
  // the first hour of the day the result would be negative, so it is held at 0.
  const minute = days.includes(today) ? Math.max(0, minutesNow - 60) : MORNING;
  // Joined to one string, so that the effect compares the range by value and a new `days` array
  // with the same dates doesn't scroll.
  useFirstScroll(grid, [view, days[0], days.at(-1), zone].join(' '), minute);
  return (
    <div
      ref={grid}
      className={styles.grid}
      style={{ '--head': `${head.height}px` } as CSSProperties}
      data-days={days.length}
      {...gridProps}
    >
      <div ref={head.ref} className={styles.head}>
        <span className={styles.corner}>{zoneAbbreviation(instantOfLocal(days[0] ?? today, zone), zone)}</span>
        {days.map((date) => (
          <button
            key={date}
            type="button"
            className={date === today ? `${styles.heading} ${styles.today}` : styles.heading}
            aria-label={formatDate(date, LONG_DAY)}
            aria-current={date === today ? 'date' : undefined}
            data-day={date}
            tabIndex={tabIndexOn(date)}
            onClick={() => day(date)}
          >
            {formatDate(date, 'ddd')} <strong>{Number(date.slice(8))}</strong>
          </button>
        ))}
        <span className={styles.corner}>{translator.__('calendar_all_day')}</span>
        {days.map((date) => (
          <div key={date} className={styles.wholeDay} data-day={date}>
            {(byDay.get(date) ?? [])
              .filter((event) => event.all_day)
              .map((event) => (
                <button
                  key={event.key}
                  type="button"
                  className={sourceTone(sources, event.source)}
                  title={event.title}
                  tabIndex={tabIndexOn(date)}
                  onClick={() => select(event)}
                >
                  {event.title}
                </button>
              ))}
          </div>
        ))}
      </div>
      <div className={styles.body} data-slots data-moving-rows>
        <div className={styles.hours}>
          {hours.map((hour) => (
            <span key={hour}>{hour > 0 && formatClock(clockOfDate(today) + hour * HOUR_MS, 'h A')}</span>
          ))}
        </div>
        {days.map((date) => (
          <div key={date} className={styles.column} data-day={date}>
            <DayColumn
              date={date}
              sources={sources}
              zone={zone}
              canCreate={canCreate}
              select={select}
              create={create}
              events={byDay.get(date) ?? []}
              tabStop={tabStopOn(date)}
            />
            {date === today && <CurrentTime now={now} zone={zone} />}
          </div>
        ))}
      </div>
    </div>
  );
}
