import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { shallowEqual, useSelector } from 'react-redux';
import { ActionsDropdown, ActionsDropdownItem } from '../../../foundation/controls/ActionsDropdown';
import { DropdownDivider } from '../../../foundation/controls/DropdownDivider';
import { Icon } from '../../../foundation/controls/Icon';
import type { RootState } from '../../../foundation/store/store';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import type { MentionRow } from '../../../server/chatAdapters/records';
import { chatDisplayName } from '../../store/chatDisplayName';
import { findChatByRoomId } from '../../store/findChatByRoomId';
import { roomLabel } from '../../wording/threadLabels';
import styles from './MentionsView.module.css';

interface ConversationFilterProps {
  rows: readonly MentionRow[];
  /** The room to which the list is limited. Null when it shows the mentions in all rooms. */
  roomId: number | null;
  onFilter: (roomId: number | null) => void;
}

/**
 * Returns all rooms whose mentions were shown since the view opened. While the list shows only one room, the menu must
 * still offer the others.
 */
function useSeenRooms(rows: readonly MentionRow[]): ReadonlyMap<number, string> {
  const [seen] = useState(() => new Map<number, string>());
  for (const row of rows) {
    const label = roomLabel(row);
    if (row.roomId && (label || !seen.has(row.roomId))) seen.set(row.roomId, label);
  }
  return seen;
}

const openRoomId = ({ chats, navigation }: RootState): number | null =>
  Number(chats.byId.get(navigation.selectedChatId)?.teamId) || null;

export function ConversationFilter({ rows, roomId, onFilter }: ConversationFilterProps) {
  const seen = useSeenRooms(rows);
  const current = useSelector(openRoomId);
  const names = useSelector((state: RootState): Record<number, string> => {
    const rooms = new Set([...seen.keys(), roomId, current].filter((id) => id !== null));
    const nameOf = (id: number) => seen.get(id) || chatDisplayName(state, findChatByRoomId(state, id));
    return Object.fromEntries([...rooms].map((id) => [id, nameOf(id)]));
  }, shallowEqual);

  const everything = translator.__('chat_all_conversations');
  const currentName = current === null ? '' : names[current];
  const others = Object.entries(names)
    .map(([id, name]) => ({ id: Number(id), name }))
    .filter(({ id, name }) => name && id !== current)
    .sort((one, other) => one.name.localeCompare(other.name));
  const entry = (id: number | null, label: string) => (
    <ActionsDropdownItem key={id} label={label} isOneOfSeveral checked={roomId === id} onClick={() => onFilter(id)} />
  );
  return (
    <ActionsDropdown
      label={translator.__('chat_filter_by_conversation')}
      tooltip
      toggleClassName={styles.filter}
      toggleContent={
        <>
          <span dir="auto">{(roomId !== null && names[roomId]) || everything}</span>
          <Icon icon={ChevronDown} size={16} />
        </>
      }
    >
      {entry(null, everything)}
      {current !== null &&
        currentName &&
        entry(current, fillTemplate('chat_mentions_this_conversation', { name: currentName }))}
      {others.length > 0 && <DropdownDivider />}
      {others.map(({ id, name }) => entry(id, name))}
    </ActionsDropdown>
  );
}
