import { formatInZone } from '../../foundation/dates/formatInZone';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import rowStyles from '../cards/rows.module.css';
import type { ScheduleInvite } from '../homeSchemas';
import { joinParts } from '../rules/todayLabels';
import { EventTitle } from './EventTitle';
import { RsvpButtons } from './RsvpButtons';
import type { ScheduleCardProps } from './ScheduleCard';
import styles from './schedule.module.css';

/** An invitation may be for any day, so its time says which. */
const startLabel = ({ start_utc: start, all_day: allDay }: ScheduleInvite, zone: string) =>
  start &&
  formatInZone(start, zone, {
    weekday: 'short',
    month: 'short',
    day: 'numeric',
    ...(!allDay && { hour: 'numeric', minute: '2-digit' }),
  });

/** Invitations that the person hasn't answered. */
export function InviteRows(props: ScheduleCardProps) {
  const { invites, zone, states, online, busy, actions, onAllInvites } = props;
  if (!invites || invites.total <= 0) return null;
  return (
    <div className={styles.invites}>
      <h4>{translator.__('home_schedule_invites')}</h4>
      {invites.items.map((invite) => (
        <div key={invite.id} className={styles.invite}>
          <EventTitle title={invite.title} link={invite.url} onOpen={actions.onOpen} />
          <p>{joinParts([startLabel(invite, zone), invite.host_name])}</p>
          <RsvpButtons
            {...{ states, online, busy }}
            current={invite.rsvp_state}
            onAnswer={(state) => actions.onAnswer(invite, state)}
          />
        </div>
      ))}
      {invites.total > invites.items.length && (
        <button type="button" className={rowStyles.link} onClick={onAllInvites}>
          {translateFormat('home_schedule_invites_all', { count: invites.total })}
        </button>
      )}
    </div>
  );
}
