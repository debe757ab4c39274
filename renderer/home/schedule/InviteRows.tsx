/*
 * Lists invitations, each with its day, host and reply buttons, and adds a link to the complete
 * list when not all of them were supplied. Replies go to the same `onAnswer` action that the
 * highlighted event uses, here with the invite instead of an event.
 */
import controls from '../../foundation/controls/controls.module.css';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { joinParts } from '../rules/todayLabels';
import { EventTitle } from './EventTitle';
import { inviteDayLabel } from './inviteDayLabel';
import { RsvpButtons } from './RsvpButtons';
import type { ScheduleCardProps } from './ScheduleCard';
import styles from './schedule.module.css';

/** Invitations without a reply. */
export function InviteRows(props: ScheduleCardProps) {
  const { invites, zone, states, online, busy, actions, onAllInvites } = props;
  // `total` can be larger than the number of `items`. With a total of 8 and 3 items, three rows
  // appear and the link below them shows the count 8, not the 5 that are left.
  if (!invites || invites.total <= 0) return null;
  return (
    <div className={styles.invites}>
      <h4>{translator.__('home_schedule_invites')}</h4>
      {invites.items.map((invite) => (
        <div key={invite.id} className={styles.invite}>
          <EventTitle title={invite.title} link={invite.url} onOpen={actions.onOpen} />
          <p>{joinParts([inviteDayLabel(invite, zone), invite.host_name])}</p>
          <RsvpButtons
            states={states}
            online={online}
            busy={busy}
            current={invite.rsvp_state}
            onAnswer={(state) => actions.onAnswer(invite, state)}
          />
        </div>
      ))}
      {invites.total > invites.items.length && (
        <button type="button" className={controls.link} onClick={onAllInvites}>
          {translateFormat('home_schedule_invites_all', { count: invites.total })}
        </button>
      )}
    </div>
  );
}
