import { MonitorUp, Video } from 'lucide-react';
import { HOUR_MS } from '../../../common/durations';
import { Icon } from '../../foundation/controls/Icon';
import { DateTime } from '../../foundation/dates/DateTime';
import { translator } from '../../foundation/text/translator';
import type { OpenUrl } from './linkify';
import styles from './MessageBody.module.css';

const kinds = {
  call: { icon: Video, started: 'call_started_at', invitation: 'click_join_video_call', join: 'join_call' },
  screen: {
    icon: MonitorUp,
    started: 'screen_share_started_at',
    invitation: 'click_join_screen_share_session',
    join: 'join_session',
  },
} as const;

export type InvitationKind = keyof typeof kinds;

interface CallInvitationProps {
  kind: InvitationKind;
  link: string;
  sentAt?: number | string | null;
  openUrl: OpenUrl;
}

/**
 * Shows an invitation in place of a link to a call or a shared screen. An hour after the message was sent, the
 * invitation only says when the call or the sharing began.
 */
export function CallInvitation({ kind, link, sentAt, openUrl }: CallInvitationProps) {
  const { icon, started, invitation, join } = kinds[kind];
  const sent = new DateTime(sentAt ?? undefined);
  const isOver = Date.now() > sent.timeStamp + HOUR_MS;
  return (
    <span className={styles.invitation}>
      <Icon icon={icon} />
      {isOver ? (
        <span>
          {translator.__(started)}
          {sent.showTimeOrBothBasedOnToday()}
        </span>
      ) : (
        <>
          <span>{translator.__(invitation)}</span>
          <a className={styles.join} href={link} onClick={(event) => openUrl(link, event)}>
            {translator.__(join)}
          </a>
        </>
      )}
    </span>
  );
}
