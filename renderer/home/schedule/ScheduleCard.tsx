/*
 * Builds the day's schedule card from data and callbacks supplied by the parent. `splitDayEvents`
 * groups the events around `now`, and the card shows them from top to bottom: all-day events, the
 * earlier ones behind a toggle, the highlighted one, then the later ones merged with reminders.
 * Colleagues who are away, invitations and an offer to connect a calendar follow. The state
 * declared here is whether the earlier events are expanded; retrying, joining and replying are
 * left to the callbacks.
 */
import { useState } from 'react';
import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { EventActions, ReminderActions } from '../actions/todayActions';
import { TodayCard } from '../cards/TodayCard';
import type { ScheduleEvent } from '../homeSchemas';
import { formatClockTime, splitDayEvents } from '../rules/dayEvents';
import type { ScheduleView, TodayReminderEntry } from '../todayModel';
import { FocalEvent } from './FocalEvent';
import { InviteRows } from './InviteRows';
import { ReminderRow } from './ReminderRow';
import { ScheduleEventRow } from './ScheduleEventRow';
import styles from './schedule.module.css';
import { scheduleList } from './scheduleList';
import { TeamOutLine } from './TeamOutLine';
import { useTitleFocus } from './useTitleFocus';

export interface ScheduleCardProps
  extends Pick<
    ScheduleView,
    'events' | 'zone' | 'nextDayFirst' | 'invites' | 'states' | 'failed' | 'someFailed' | 'hasConnected' | 'teamOut'
  > {
  /**
   * The moment by which events are grouped and join links are decided. The card passes this one
   * value on to its event rows, so that they agree with the grouping.
   */
  now: number;
  /** True when the user may use the notepad. */
  notes: boolean;
  online: boolean;
  busy: boolean;
  onRetry: () => void;
  onAllInvites: () => void;
  onConnect: () => void;
  actions: EventActions;
  reminders?: readonly TodayReminderEntry[];
  /**
   * Without these, `reminders` is ignored, because the buttons of a reminder row would have
   * nothing to call.
   */
  reminderActions?: ReminderActions;
  onMessage: (userId: number) => void;
}

/**
 * Complete failure takes precedence: if `failed` and `someFailed` are both true, the message for
 * `failed` is shown. The card renders this line when at least one is true, so a false `failed`
 * here means that `someFailed` is true.
 */
function FailedLine({ failed, onRetry }: Pick<ScheduleCardProps, 'failed' | 'onRetry'>) {
  return (
    <p className={styles.line} role="status">
      {translator.__(failed ? 'home_schedule_failed' : 'home_schedule_some_failed')}{' '}
      <button type="button" className={controls.link} onClick={onRetry}>
        {translator.__('drive_retry')}
      </button>
    </p>
  );
}

/** The events that are over. The user must expand the list to see them. */
function EarlierEvents({ events, ...common }: Pick<ScheduleCardProps, 'events' | 'zone' | 'now' | 'actions'>) {
  // Must stay above the early return, because React needs the same hooks in the same order at each
  // render.
  const [isOpen, setOpen] = useState(false);
  if (events.length === 0) return null;
  return (
    <>
      <p className={styles.line}>
        <button type="button" className={controls.link} aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
          {isOpen
            ? translator.__('home_schedule_hide_earlier')
            : translateFormat('home_schedule_earlier', { count: events.length })}
        </button>
      </p>
      {isOpen && events.map((event) => <ScheduleEventRow key={event.key} {...common} event={event} muted />)}
    </>
  );
}

/**
 * Stands in for the highlighted event when there is none; reminders may still follow below it. If
 * `next` is null, the second line is left out.
 */
function NothingElse({ next, zone }: { next: ScheduleEvent | null; zone: string }) {
  return (
    <div className={styles.line}>
      <p>{translator.__('home_schedule_clear')}</p>
      {next && (
        <p>
          {translateFormat('home_schedule_tomorrow', { time: formatClockTime(next.start, zone), title: next.title })}
        </p>
      )}
    </div>
  );
}

/** The events of the day. The current or next one is highlighted. */
export function ScheduleCard(props: ScheduleCardProps) {
  const { events, zone, now, failed, someFailed, actions, online, busy, reminders = [], reminderActions } = props;
  const { allDay, earlier, focal, later } = splitDayEvents(events, now);
  // What an event row needs besides its event. `FocalEvent` also gets the card's own props, which
  // supply `states`, `notes`, `online` and `busy`.
  const common = { zone, now, actions };
  return (
    <TodayCard {...useTitleFocus()} title={translator.__('home_schedule')}>
      {(failed || someFailed) && <FailedLine failed={failed} onRetry={props.onRetry} />}
      {allDay.map((event) => (
        <ScheduleEventRow key={event.key} {...common} event={event} />
      ))}
      <EarlierEvents {...common} events={earlier} />
      {focal && <FocalEvent key={focal.key} {...common} {...props} event={focal} />}
      {/* "Nothing else" is not shown if a calendar could not be loaded, because it may contain another event. */}
      {!focal && !failed && !someFailed && <NothingElse next={props.nextDayFirst} zone={zone} />}
      {scheduleList(later, reminderActions ? reminders : []).map((entry) =>
        'event' in entry ? (
          <ScheduleEventRow key={entry.event.key} {...common} event={entry.event} />
        ) : (
          reminderActions && (
            <ReminderRow
              key={`reminder ${entry.reminder.reminder.id}`}
              item={entry.reminder}
              zone={zone}
              online={online}
              busy={busy}
              actions={reminderActions}
            />
          )
        ),
      )}
      <TeamOutLine teamOut={props.teamOut} onMessage={props.onMessage} />
      <InviteRows {...props} />
      {!props.hasConnected && (
        <p className={styles.line}>
          <button type="button" className={controls.link} onClick={props.onConnect}>
            {translator.__('home_schedule_connect')}
          </button>
        </p>
      )}
    </TodayCard>
  );
}
