/*
 * Tells the user who is typing in the selected chat, with one name and a count for the rest. Two
 * selectors read the store: one builds the list of names, the other gives the stage of Ask AI. The
 * component shows the first name, and wordsOf picks the text that follows it.
 */
import { shallowEqual, useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import {
  selectAiTypingName,
  selectAiTypingStage,
  selectTypingUserIds,
} from '../../realtime/state/tarnisRealtimeSelectors';
import styles from './TypingNamesLine.module.css';

/** Returns the names of all other users who are typing in the open chat, Ask AI first. */
function selectTypingNames(state: RootState): string[] {
  const { chats, navigation, tarnisRealtime, peopleData } = state;
  const roomId = chats.byId.get(navigation.selectedChatId)?.teamId;
  const given = tarnisRealtime.typingNamesByRoom[roomId ?? ''];
  const people = selectTypingUserIds(state, roomId).map((id) => given?.[id] || peopleData.peopleById.get(id)?.name);
  // Users without a known name are dropped here, so they aren't counted either.
  return [selectAiTypingName(state, roomId), ...people].flatMap((name) => name || []);
}

const selectStage = (state: RootState) =>
  selectAiTypingStage(state, state.chats.byId.get(state.navigation.selectedChatId)?.teamId);

function wordsOf(others: number, stage: string | null): string {
  // The stage matters only if a single name is listed; with more, the general words are used.
  if (others === 0) return translator.__(stage === 'reading_attachment' ? 'ask_ai_is_reading_attachment' : 'is_typing');
  if (others === 1) return translator.__('and_1_another_user_typing');
  return translator.__('and_n_other_users_typing').replace('$number', String(others));
}

export function TypingNamesLine() {
  // The selector builds a new array at every call, so without shallowEqual each store change would
  // render the line again.
  const [name, ...others] = useSelector(selectTypingNames, shallowEqual);
  const stage = useSelector(selectStage);
  if (!name) return null;
  return (
    <div className={styles.line} data-testid="typing-names">
      <span className={styles.name} dir="auto" title={name}>
        {name}
      </span>
      {'\u00a0'}
      <span className={styles.words}>{wordsOf(others.length, stage)}</span>
    </div>
  );
}
