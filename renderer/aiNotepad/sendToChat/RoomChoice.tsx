/*
 * Lets the user search for a chat and choose one to send to. The search text is the only state
 * kept here; the chosen chat belongs to the parent, which learns of a new choice through
 * `onChoose`. On each render the text goes through `roomsFor`, the result becomes entries for
 * `useMatches`, and `MatchList` shows them. The status decides whether a loading text, an error
 * with a retry button or the matches appear.
 */
import { Button } from '@mantine/core';
import { Check } from 'lucide-react';
import { useId, useState } from 'react';
import { rankSendTargets } from '../../chats/switcher/switcherTargets';
import { TargetPicture } from '../../chats/switcher/TargetPicture';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { MatchList } from '../../foundation/searching/MatchList';
import { useMatches } from '../../foundation/searching/useMatches';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import styles from './SendToChat.module.css';
import type { SendRoom } from './sendRooms';

const MOST_SHOWN = 30;

interface RoomChoiceProps {
  status: 'loading' | 'ready' | 'failed';
  rooms: readonly SendRoom[];
  chosen: SendRoom | null;
  /**
   * While true, the search field is read-only and taking a match does nothing, so the target can't
   * change during sending.
   */
  isLocked: boolean;
  onChoose: (room: SendRoom) => void;
  onRetry: () => void;
}

/**
 * Returns up to `MOST_SHOWN` chats that match the search text. Without a search text, the selected chat is added if it
 * is missing.
 */
function roomsFor(query: string, rooms: readonly SendRoom[], chosen: SendRoom | null): SendRoom[] {
  // The ranking gets the limit too, so an added chat comes on top of it: 30 ranked chats and a
  // missing chosen one give 31 entries.
  const ranked = rankSendTargets(rooms, query, MOST_SHOWN) as SendRoom[];
  // A search text of spaces counts as empty. With a real search text the chosen chat isn't added,
  // because it would look like a match.
  const isMissing = chosen && !query.trim() && ranked.every(({ roomId }) => roomId !== chosen.roomId);
  return isMissing ? [chosen, ...ranked] : ranked;
}

export function RoomChoice({ status, rooms, chosen, isLocked, onChoose, onRetry }: RoomChoiceProps) {
  const [query, setQuery] = useState('');
  // Outside 'ready' the list stays empty even if `rooms` or `chosen` has a value, so no chat can
  // be picked beside the loading or error text.
  const shown = status === 'ready' ? roomsFor(query, rooms, chosen) : [];
  const matches = shown.map((room) => {
    // With nothing chosen, the right side is undefined, which equals no room ID, so no entry gets
    // the check mark.
    const isChosen = room.roomId === chosen?.roomId;
    return {
      key: room.roomId,
      name: room.name,
      picture: <TargetPicture target={room} />,
      end: isChosen ? <Icon icon={Check} size={18} /> : <small>{translator.__(`chat_switcher_${room.kind}`)}</small>,
      isChosen,
      // The lock is checked when the match is taken, since the entries stay visible while sending.
      take: () => !isLocked && onChoose(room),
    };
  });
  const { fieldProps, listProps } = useMatches({ query, matches, first: -1 });
  // The trimmed text decides between the hints: with no matches, 'abc' gives the text that names
  // the search, and '  ' gives the one for having no chats.
  const words = query.trim();

  const fieldId = useId();
  const label = translator.__('ai_notepad_send_to_chat_room_label');
  return (
    <div className={styles.choice}>
      <label htmlFor={fieldId}>{label}</label>
      <input
        id={fieldId}
        className={styles.search}
        data-autofocus
        placeholder={translator.__('ai_notepad_send_to_chat_search')}
        dir="auto"
        autoComplete="off"
        spellCheck={false}
        readOnly={isLocked}
        value={query}
        onChange={({ currentTarget }) => setQuery(currentTarget.value)}
        {...fieldProps}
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
        <MatchList {...listProps} label={label} />
      </div>
    </div>
  );
}
