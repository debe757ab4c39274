import { type ReactNode, useState } from 'react';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { withErrorHandler } from '../../foundation/controls/withErrorHandler';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import { isPresenceName, presenceFlagClass, presenceLabel } from '../../foundation/presence';
import { translator } from '../../foundation/text/translator';
import type { Person } from '../../server/chatAdapters/records';
import { HoverTooltip } from './HoverTooltip';
import { presenceTooltipLines } from './presenceTooltipLines';
import { RowEnd, type RowEndProps } from './RowEnd';
import styles from './row.module.css';

/** A person, or something that is displayed like one, such as a room. */
export type ShownPerson = Partial<Person> & {
  /** Name from which the avatar's initials are taken, if it differs from `name`. */
  avatarName?: string;
};

export interface UserRowProps extends RowEndProps {
  user: ShownPerson | null | undefined;
  /** True when the app is connected. Otherwise, everyone is shown as offline, because their presence is unknown. */
  isConnectedToSocket?: boolean;
  onClick?: () => void;
  svgSize?: number;
  showName?: boolean;
  showLookaheadValue?: boolean;
  showCustomStatus?: boolean;
  /** Second line, shown instead of the status. */
  previewText?: string;
  statusPrefix?: string;
  /** Shown directly after the name. */
  statusSlot?: ReactNode;
  hidePresence?: boolean;
  showToolTip?: boolean;
  showToolTipBottom?: boolean;
  /** Shows the person's badge (`levelImg`), if the server has sent one. */
  showBadge?: boolean;
  isCurrentUser?: boolean;
  /** True on a coloured background, on which the text must be white. */
  isWhite?: boolean;
  /** Lets a long status wrap onto more lines. */
  isLong?: boolean;
}

function statusLine({ user, statusPrefix = '', isConnectedToSocket }: UserRowProps): string {
  const { statusMsg, onlineState } = user ?? {};
  const own = statusMsg && !isPresenceName(statusMsg) ? statusMsg : translator.__(presenceLabel(onlineState));
  const status = isConnectedToSocket === true ? own : translator.__('Offline');
  return [statusPrefix, status].filter(Boolean).join(' · ');
}

function flagClass({ user, hidePresence, isConnectedToSocket, isWhite }: UserRowProps): string {
  if (hidePresence) return '';
  return isConnectedToSocket === true ? presenceFlagClass(user?.onlineState, isWhite) : 'presenceFlag offlineFlag';
}

function SecondLine(props: UserRowProps) {
  const { previewText, showCustomStatus = true, hidePresence, isLong, isWhite } = props;
  if (previewText) {
    return (
      <span className={styles.second} dir="auto" title={previewText}>
        {previewText}
      </span>
    );
  }
  const status = showCustomStatus && !hidePresence ? statusLine(props) : '';
  const look = `${styles.second} ${isLong ? styles.long : ''} ${isWhite ? styles.white : ''}`;
  return (
    status && (
      <span className={look} dir="auto" title={status}>
        {status}
      </span>
    )
  );
}

/** A row for a person in any list, with their avatar, presence and status, and the state of their chat. */
export const UserRow = withErrorHandler(function PersonRow(props: UserRowProps) {
  const { user, svgSize = 36, showName = true, showLookaheadValue, statusSlot, onClick } = props;
  const [isHovered, setHovered] = useState(false);
  if (!user?.id) return null;

  const hasTooltip = props.showToolTip && props.isConnectedToSocket === true && !props.hidePresence;
  const tooltip = hasTooltip && isHovered ? presenceTooltipLines(user as Person) : [];
  const addition = showLookaheadValue && user.lookaheadValue ? ` - ${decodeBasicEntities(user.lookaheadValue)}` : '';
  const name = decodeBasicEntities(user.name) + addition;
  const content = (
    <>
      <span className={`${styles.picture} ${flagClass(props)}`}>
        <ProfileImageContainer
          name={user.avatarName ?? user.name}
          photo={user.photo}
          iconProps={user.iconProps as never}
          defaultImage={user.hasDefaultImage}
          svgSize={svgSize}
          isCurrentUser={props.isCurrentUser}
        />
      </span>
      {showName && (
        <span className={styles.texts}>
          <span className={styles.nameLine}>
            <span className={styles.name} dir="auto" title={name}>
              {name}
            </span>
            {statusSlot}
            {props.showBadge && user.levelImg && (
              <img className={styles.level} src={user.levelImg} alt={String(user.level ?? '')} />
            )}
          </span>
          <SecondLine {...props} />
        </span>
      )}
      <RowEnd {...props} />
    </>
  );
  return (
    <HoverTooltip
      content={tooltip.length > 0 && tooltip.map((line) => <div key={line}>{line}</div>)}
      below={props.showToolTipBottom}
      onHover={setHovered}
    >
      {onClick ? (
        <button type="button" className={`${styles.row} ${styles.pressable}`} onClick={onClick}>
          {content}
        </button>
      ) : (
        <span className={styles.row}>{content}</span>
      )}
    </HoverTooltip>
  );
});
