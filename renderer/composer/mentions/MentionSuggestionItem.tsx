/*
 * Draws one suggestion in one of two forms. With a `kind` it stands for a group, a broadcast or a
 * channel and shows an icon and its own name; without one it stands for a person and shows their
 * picture, with the suggestion's own values as a fallback.
 */
import { Hash, Lock, type LucideIcon, Megaphone, Users } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { decodeBasicEntities } from '../../foundation/messageText/htmlEntities';
import type { Person } from '../../server/chatAdapters/records';
import styles from './MentionSuggestionsPopup.module.css';
import type { MentionSuggestion } from './toMentionSuggestions';

/**
 * Has an entry for each kind, which the type enforces. A suggestion whose `icon` is "lock" gets
 * the lock instead.
 */
const icons: Record<NonNullable<MentionSuggestion['kind']>, LucideIcon> = {
  group: Users,
  broadcast: Megaphone,
  channel: Hash,
};

/**
 * In pixels for the picture; the icon of a `kind` is drawn 2 smaller, at 18.
 */
const AVATAR_SIZE = 20;

interface MentionSuggestionItemProps {
  elementId: string;
  suggestion: MentionSuggestion;
  /**
   * May be undefined: the name then comes from `human_mention`, and `data-id` from `user_mention`.
   */
  person: Person | undefined;
  isActive: boolean;
  /**
   * Attached only while the row isn't active, so further mouse moves over the active row don't
   * call it again.
   */
  onHover: () => void;
}

/** One row of the mention popup. When it is chosen, the input reads its `data-` attributes. */
export function MentionSuggestionItem({
  elementId,
  suggestion,
  person,
  isActive,
  onHover,
}: MentionSuggestionItemProps) {
  const { kind, mention_id, user_mention, human_mention, icon, additional_info } = suggestion;
  // An empty name of the person also falls back to `human_mention`, because of `||`. `data-value`
  // holds `human_mention` in either case, so it can differ from the name shown.
  const name = kind ? human_mention : person?.name || human_mention;
  return (
    // biome-ignore lint/a11y/useFocusableInteractive: keyboard focus stays in the input
    <div
      id={elementId}
      role="option"
      aria-selected={isActive}
      className={`item ${isActive ? 'active' : ''} ${styles.row}`}
      data-key={user_mention}
      data-id={kind ? mention_id : (person?.id ?? user_mention)}
      data-value={human_mention}
      data-kind={kind}
      onMouseMove={isActive ? undefined : onHover}
    >
      {kind ? (
        <Icon icon={icon === 'lock' ? Lock : icons[kind]} size={AVATAR_SIZE - 2} />
      ) : (
        <ProfileImageContainer
          name={name}
          photo={person?.photo}
          iconProps={person?.iconProps as never}
          defaultImage={person?.hasDefaultImage}
          svgSize={AVATAR_SIZE}
        />
      )}
      <span className={styles.name} title={name} dir="auto">
        {kind === 'broadcast' && '@'}
        {name}
      </span>
      {additional_info && <i className={styles.info}> - {decodeBasicEntities(additional_info)}</i>}
    </div>
  );
}
