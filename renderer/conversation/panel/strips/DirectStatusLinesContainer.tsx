/*
 * Connects the status lines to the selected chat. It finds the other person, asks for their status
 * and passes name and status on to `DirectStatusLines`, which decides whether there is anything to
 * warn about.
 */
import { useEffect } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { withErrorHandler } from '../../../foundation/controls/withErrorHandler';
import { decodeBasicEntities } from '../../../foundation/messageText/htmlEntities';
import type { AppDispatch, RootState } from '../../../foundation/store/store';
import { selectUserStatus } from '../../../people/status/statusSelectors';
import { wantStatuses } from '../../../people/status/userStatuses';
import { DirectStatusLines } from './DirectStatusLines';

/**
 * Gives null for group chats, for notes to self and when no chat is selected.
 */
function selectPartner({ chats, navigation }: RootState): number | null {
  const chat = chats.byId.get(navigation.selectedChatId);
  return chat && !chat.isGroupChat && !chat.isNoteToSelf ? chat.userId : null;
}

export const DirectStatusLinesContainer = withErrorHandler(function SelectedChatStatusLines() {
  const dispatch = useDispatch<AppDispatch>();
  const partnerId = useSelector(selectPartner);
  const status = useSelector((state: RootState) => selectUserStatus(state, partnerId));
  // An empty name in the people data falls through to the chat's name. If both are missing, the
  // empty string makes `DirectStatusLines` show nothing.
  const name = useSelector(
    ({ peopleData, chats, navigation }: RootState) =>
      peopleData.peopleById.get(partnerId)?.name || chats.byId.get(navigation.selectedChatId)?.name || '',
  );
  useEffect(() => {
    if (partnerId) dispatch(wantStatuses([partnerId], { fresh: true }));
  }, [dispatch, partnerId]);
  return partnerId ? <DirectStatusLines name={decodeBasicEntities(name)} status={status} /> : null;
});
