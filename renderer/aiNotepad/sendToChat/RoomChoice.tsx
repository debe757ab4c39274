import { Button } from '@mantine/core';
import { Check } from 'lucide-react';
import { type KeyboardEvent, useEffect, useRef, useState } from 'react';
import { rankSendTargets } from '../../chats/switcher/switcherTargets';
import { TargetPicture } from '../../chats/switcher/TargetPicture';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './SendToChat.module.css';
import type { SendRoom } from './sendRooms';

const LIST_ID = 'send-to-chat-rooms';
const MOST_SHOWN = 30;

interface RoomRowProps {
  room: SendRoom;
  isChosen: boolean;
  /** The Enter key chooses this row. */
  isMarked: boolean;
  onChoose: () => void;
}

const rowId = ({ roomId }: SendRoom) => `${LIST_ID}-${roomId}`;

function RoomRow({ room, isChosen, isMarked, onChoose }: RoomRowProps) {
  const row = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (isMarked) row.current?.scrollIntoView?.({ block: 'nearest' });
  }, [isMarked]);
  return (
    // biome-ignore lint/a11y/useFocusableInteractive lint/a11y/useKeyWithClickEvents: the search field has the focus and its keys choose
    <div
      ref={row}
      id={rowId(room)}
      role="option"
      aria-selected={isChosen}
      className={`${styles.room} ${isMarked ? styles.marked : ''}`}
      onClick={onChoose}
    >
      <TargetPicture target={room} />
      <span className={styles.roomName} dir="auto" title={room.name}>
        {room.name}
      </span>
      {isChosen ? <Icon icon={Check} size={18} /> : <small>{translator.__(`chat_switcher_${room.kind}`)}</small>}
    </div>
  );
}

interface RoomChoiceProps {
  status: 'loading' | 'ready' | 'failed';
  rooms: readonly SendRoom[];
  chosen: SendRoom | null;
  isLocked: boolean;
  onChoose: (room: SendRoom) => void;
  onRetry: () => void;
}

/** The rooms that fit the text; a chosen one that isn't in the person's list stands above the latest. */
function roomsFor(query: string, rooms: readonly SendRoom[], chosen: SendRoom | null): SendRoom[] {
  const ranked = rankSendTargets(rooms, query, MOST_SHOWN) as SendRoom[];
  const isMissing = chosen && !query.trim() && ranked.every(({ roomId }) => roomId !== chosen.roomId);
  return isMissing ? [chosen, ...ranked] : ranked;
}

/** Finds one of the person's chats. */
export function RoomChoice({ status, rooms, chosen, isLocked, onChoose, onRetry }: RoomChoiceProps) {
  const [query, setQuery] = useState('');
  const [mark, setMark] = useState<{ query: string; roomId: number } | null>(null);
  const shown = status === 'ready' ? roomsFor(query, rooms, chosen) : [];
  const at = mark?.query === query ? shown.findIndex(({ roomId }) => roomId === mark.roomId) : -1;
  const marked = shown[at];
  const words = query.trim();

  function onKeyDown(event: KeyboardEvent): void {
    if (event.nativeEvent.isComposing || !['ArrowDown', 'ArrowUp', 'Enter'].includes(event.key)) return;
    event.preventDefault();
    if (event.key === 'Enter') {
      if (marked) onChoose(marked);
      return;
    }
    const isDown = event.key === 'ArrowDown';
    const next = isDown ? (shown[at + 1] ?? shown[0]) : shown.at(at <= 0 ? -1 : at - 1);
    if (next) setMark({ query, roomId: next.roomId });
  }

  const label = translator.__('ai_notepad_send_to_chat_room_label');
  return (
    <div className={styles.choice}>
      <label htmlFor={`${LIST_ID}-search`}>{label}</label>
      <input
        id={`${LIST_ID}-search`}
        className={styles.search}
        data-autofocus
        role="combobox"
        aria-expanded={shown.length > 0}
        aria-controls={LIST_ID}
        aria-activedescendant={marked && rowId(marked)}
        placeholder={translator.__('ai_notepad_send_to_chat_search')}
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        readOnly={isLocked}
        value={query}
        onChange={({ currentTarget }) => setQuery(currentTarget.value)}
        onKeyDown={onKeyDown}
      />
      <div className={styles.rooms}>
        <p className={styles.hint} role="status">
          {status === 'loading' && (
            <>
              <Spinner size={14} /> {translator.__('ai_notepad_loading')}
            </>
          )}
          {status === 'ready' && !words && shown.length > 0 && translator.__('ai_notepad_send_to_chat_recent')}
          {status === 'ready' &&
            !shown.length &&
            (words
              ? fillTemplate('ai_notepad_send_to_chat_no_match', { query: words })
              : translator.__('ai_notepad_send_to_chat_none'))}
        </p>
        {status === 'failed' && (
          <div className={styles.failed} role="alert">
            {translator.__('ai_notepad_send_to_chat_load_failed')}
            <Button size="xs" variant="default" onClick={onRetry}>
              {translator.__('ai_notepad_retry')}
            </Button>
          </div>
        )}
        <div id={LIST_ID} role="listbox" aria-label={label}>
          {shown.map((room) => (
            <RoomRow
              key={room.roomId}
              room={room}
              isChosen={room.roomId === chosen?.roomId}
              isMarked={room === marked}
              onChoose={() => !isLocked && onChoose(room)}
            />
          ))}
        </div>
      </div>
    </div>
  );
}
