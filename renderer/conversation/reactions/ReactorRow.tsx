/*
 * Shows one person in the reactions dialog, with photo, name and, if wanted, the icons of their
 * reactions. The row is a button that opens the profile only when there is a name to show; until
 * then it is plain text saying that the name is loading or unknown.
 */
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { translator } from '../../foundation/text/translator';
import type { Person } from '../../server/chatAdapters/records';
import { ReactionIcon } from './ReactionIcon';
import styles from './ReactionsModal.module.css';
import type { ReactorRow as Row } from './reactorRows';

interface ReactorRowProps {
  row: Row;
  person: Person | undefined;
  /**
   * True when the request for missing names has ended. If this person's name is still missing, they are shown as
   * unknown.
   */
  lookupSettled: boolean;
  showReactions: boolean;
  onOpen: (id: number) => void;
}

export function ReactorRow({ row, person, lookupSettled, showReactions, onOpen }: ReactorRowProps) {
  // The user's own row needs no loaded person, so it has a name from the start and can be clicked.
  const name = row.isYou ? translator.__('chat_you') : person?.name;
  // Only shown when name is empty. Before the request has ended, a missing name may still arrive,
  // so the row doesn't yet call the person unknown.
  const missing = translator.__(lookupSettled ? 'chat_reactor_unknown' : 'chat_reactor_loading');
  const content = (
    <>
      <ProfileImageContainer
        name={person?.name || name || '?'}
        photo={person?.photo}
        defaultImage={!person?.name || person.hasDefaultImage}
        svgSize={32}
        isCurrentUser={row.isYou}
      />
      <span className={name ? styles.name : `${styles.name} ${styles.muted}`} title={name}>
        <bdi>{name || missing}</bdi>
      </span>
      {showReactions &&
        row.reactions.map(({ key, label, iconUrl }) => (
          <span key={key} title={label}>
            <ReactionIcon emoji={key} iconUrl={iconUrl} decorative={false} />
          </span>
        ))}
    </>
  );
  // The same content is used in both cases, so the row only gains a button around it when the name
  // arrives.
  if (!name) return <li className={styles.row}>{content}</li>;
  return (
    <li>
      <button type="button" className={styles.row} onClick={() => onOpen(row.id)}>
        {content}
      </button>
    </li>
  );
}
