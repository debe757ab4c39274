import { useEffect, useMemo, useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import type { Id } from '../../server/endpoints/pathParts';
import { loadSuggestedChatAsync } from '../links/loadSuggestedChatAsync';
import { currentNotesUserId } from '../notesCache/currentNotesUserId';
import { isLocalNoteId } from '../notesCache/noteKeys';
import type { SuggestedChat } from '../records/sharingRecords';
import { selectMeetingActionItems } from '../selectors/contentSelectors';
import { selectMeetingById } from '../selectors/meetingSelectors';
import { entryOf } from '../selectors/readers';
import { ChatOfferBar } from './ChatOfferBar';
import { isChatOfferSettled, settleChatOffer } from './settledOffers';
import { summariseTaskOwners } from './summariseTaskOwners';

interface ChatOfferProps {
  meetingId: Id;
  onPreview: (chat: SuggestedChat) => void;
  /** Increases each time the note is posted to the suggested chat. */
  postedNonce?: number;
}

/** True when the AI notes of a meeting are finished and can be posted to a chat. */
function selectIsDue(state: RootState, meetingId: Id): boolean {
  const note = selectMeetingById(state, meetingId);
  const isFinished = note?.status === 'completed' && note.has_ai_lifecycle !== false && !note.deleted_at;
  return isFinished && state.navigation.isOnline !== false && !isLocalNoteId(note.id);
}

function selectRoomPhoto({ chats }: RootState, roomId: number | undefined): string | null {
  if (roomId === undefined) return null;
  return chats.byId.rows().find(({ teamId }) => Number(teamId) === Number(roomId))?.photo ?? null;
}

/**
 * Offers once to post a note to its chat. After posting or dismissing it, the offer doesn't appear again on this
 * device.
 */
export function ChatOffer({ meetingId, onPreview, postedNonce = 0 }: ChatOfferProps) {
  const dispatch: AppDispatch = useDispatch();
  const isDue = useSelector((state: RootState) => selectIsDue(state, meetingId));
  const notesUserId = useSelector(currentNotesUserId);
  const userId = useSelector(({ auth }: RootState) => auth.currentUserId);
  const items = useSelector((state: RootState) => selectMeetingActionItems(state, meetingId));
  const chat = useSelector(
    ({ aiNotepad }: RootState) => entryOf(aiNotepad.suggestedChatByMeeting, meetingId)?.chat ?? null,
  );
  /** The note whose offer was just settled. Hides the offer even if this can't be stored, for example on a full disk. */
  const [settled, setSettled] = useState<Id | null>(null);
  const wasSettled = useMemo(() => isChatOfferSettled(notesUserId, meetingId), [notesUserId, meetingId]);
  const isSettled = wasSettled || settled === meetingId;
  const isOffered = isDue && !isSettled;
  const photo = useSelector((state: RootState) => selectRoomPhoto(state, isOffered ? chat?.room_id : undefined));

  function settle(): void {
    settleChatOffer(notesUserId, meetingId);
    setSettled(meetingId);
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs only when the note has been posted again
  useEffect(() => {
    if (postedNonce !== 0) settle();
  }, [postedNonce]);
  useEffect(() => {
    if (isOffered) void dispatch(loadSuggestedChatAsync(meetingId));
  }, [dispatch, isOffered, meetingId]);

  if (!isOffered || !chat) return null;
  return (
    <ChatOfferBar
      chatName={chat.name}
      photo={photo}
      tasks={summariseTaskOwners(items, userId)}
      onPreview={() => onPreview(chat)}
      onDismiss={settle}
    />
  );
}
